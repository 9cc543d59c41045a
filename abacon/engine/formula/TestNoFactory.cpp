// SPDX-License-Identifier: LGPL-2.0-or-later
// Says that it is a function module, but has nothing that could make one.
#include <QObject>

class TestNoFactory : public QObject
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "orvanta.test.nofactory" FILE "TestNoFactory.json")
};

#include "TestNoFactory.moc"

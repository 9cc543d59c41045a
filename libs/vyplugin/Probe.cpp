// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KPluginFactory>

// A minimal plug-in: its object does nothing but carry the name "probe", by which a caller can
// find it among its parent's children.
class Probe : public QObject
{
    Q_OBJECT
public:
    Probe(QObject *parent, const QVariantList &)
        : QObject(parent)
    {
        setObjectName("probe");
    }
};

K_PLUGIN_FACTORY_WITH_JSON(ProbeFactory, "probe.json", registerPlugin<Probe>();)
#include "Probe.moc"

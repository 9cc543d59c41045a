// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FunctionRepository.h"

#include "Function.h"
#include "FunctionDescription.h"
#include "FunctionModuleRegistry.h"

#include <KLocalizedString>

#include <QDomDocument>
#include <QFile>
#include <QHash>
#include <QLoggingCategory>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
Q_LOGGING_CATEGORY(unknownFunctions, "orvanta.abacon.functions", QtWarningMsg)
}

class FunctionRepository::Private
{
public:
    QHash<QString, QSharedPointer<Function>> functions; // by names in upper case
    QHash<QString, QSharedPointer<Function>> alternates;
    QHash<QString, QSharedPointer<FunctionDescription>> descriptions;
    QStringList groups;
    QStringList unreadFiles; // with descriptions: calculating needs none

    void readDescriptions()
    {
        for (const QString &fileName : std::exchange(unreadFiles, {}))
            readDescriptions(fileName);
    }
    void readDescriptions(const QString &fileName);
    void addGroup(const QString &name)
    {
        groups.append(name);
        groups.sort();
    }
};

FunctionRepository::FunctionRepository()
    : d(new Private)
{
}

FunctionRepository::~FunctionRepository() = default;

FunctionRepository *FunctionRepository::self()
{
    static FunctionRepository repository;
    static bool isFilled = false;
    if (!isFilled) {
        isFilled = true; // the modules' functions are added through self()
        FunctionModuleRegistry::instance()->registerFunctions();
    }
    return &repository;
}

void FunctionRepository::add(const QSharedPointer<Function> &function)
{
    if (!function)
        return;
    d->functions.insert(function->name().toUpper(), function);
    const QString alternate = function->alternateName().toUpper();
    if (!alternate.isEmpty() && !d->alternates.contains(alternate)) // those that come later are only other names
        d->alternates.insert(alternate, function);
}

void FunctionRepository::remove(const QSharedPointer<Function> &function)
{
    const QString name = function->name().toUpper();
    d->descriptions.remove(name);
    const QSharedPointer<Function> stored = d->functions.take(name);
    if (stored && d->alternates.value(stored->alternateName().toUpper()) == stored)
        d->alternates.remove(stored->alternateName().toUpper());
}

QSharedPointer<Function> FunctionRepository::function(const QString &name) const
{
    // Programs mark functions that were new to a file format.
    static const QString prefixes[] = {"_XLFN.", "_XLWS.", "COM.MICROSOFT.", "ORG.LIBREOFFICE.", "ORG.OPENOFFICE.",
                                       "COM.SUN.STAR.SHEET.ADDIN.ANALYSIS.GET", "COM.SUN.STAR.SHEET.ADDIN.DATEFUNCTIONS.GET"};

    QString key = name.toUpper();
    for (;;) {
        const QSharedPointer<Function> function = d->functions.value(key, d->alternates.value(key));
        if (function)
            return function;
        const auto prefix = std::find_if(std::begin(prefixes), std::end(prefixes), [&](const QString &text) { return key.startsWith(text); });
        if (prefix == std::end(prefixes))
            return function;
        key.remove(0, prefix->length());
    }
}

FunctionDescription *FunctionRepository::functionInfo(const QString &name) const
{
    d->readDescriptions();
    return d->descriptions.value(name.toUpper()).data();
}

void FunctionRepository::add(FunctionDescription *description)
{
    if (description && d->functions.contains(description->name()))
        d->descriptions.insert(description->name(), QSharedPointer<FunctionDescription>(description));
}

void FunctionRepository::loadFunctionDescriptions(const QString &fileName)
{
    d->unreadFiles.append(fileName);
}

void FunctionRepository::Private::readDescriptions(const QString &fileName)
{
    QFile file(fileName);
    QDomDocument document;
    if (!file.open(QIODevice::ReadOnly))
        return;
    document.setContent(&file);

    const QDomElement root = document.documentElement();
    for (QDomElement group = root.firstChildElement("Group"); !group.isNull(); group = group.nextSiblingElement("Group")) {
        const QByteArray text = group.firstChildElement("GroupName").text().toUtf8();
        const QString groupName = text.isEmpty() ? QString("") : i18n(text.constData());
        addGroup(groupName);
        for (QDomElement e = group.firstChildElement("Function"); !e.isNull(); e = e.nextSiblingElement("Function")) {
            const auto description = QSharedPointer<FunctionDescription>::create(e);
            description->setGroup(groupName);
            if (functions.contains(description->name()))
                descriptions.insert(description->name(), description);
            else
                qCDebug(unknownFunctions) << "Description for unknown function" << description->name() << "found.";
        }
    }
}

void FunctionRepository::addGroup(const QString &name)
{
    d->addGroup(name);
}

const QStringList &FunctionRepository::groups() const
{
    d->readDescriptions();
    return d->groups;
}

QStringList FunctionRepository::functionNames(const QString &group) const
{
    d->readDescriptions();
    QStringList names;
    for (const auto &description : qAsConst(d->descriptions)) {
        if (group.isNull() || description->group() == group)
            names.append(description->name());
    }
    names.sort();
    return names;
}
}

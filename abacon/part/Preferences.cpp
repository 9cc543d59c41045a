// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Preferences.h"

#include "Factory.h"

#include <ApplicationSettings.h>

#include <KConfigGroup>
#include <VyDocument.h>

namespace Orvanta::Abacon::Preferences
{
namespace
{
// Ties a key in the configuration to a property by name. Reading and recording both walk the same
// table, so a new setting needs only a row here.
struct Entry {
    const char *group;
    const char *key;
    const char *property; ///< of ApplicationSettings
    bool isLook = false; ///< files of workbooks may say it, too
};
const Entry entries[] = {
    {"Parameters", "Horiz ScrollBar", "showHorizontalScrollBar", true},
    {"Parameters", "Vert ScrollBar", "showVerticalScrollBar", true},
    {"Parameters", "Completion Mode", "completionMode", true},
    {"Parameters", "Tabbar", "showTabBar", true},
    {"Parameters", "Column Header", "showColumnHeader"},
    {"Parameters", "Row Header", "showRowHeader"},
    {"Parameters", "Status bar", "showStatusBar"},
    {"Parameters", "Move", "moveTo"},
    {"Parameters", "Method of Calc", "methodOfCalc"},
    {"Parameters", "Indent", "indentValue"},
    {"Tabrix Color", "GridColor", "gridColor"},
    {"Tabrix Color", "PageBorderColor", "pageBorderColor"},
    {"Editor", "CaptureAllArrowKeys", "captureAllArrowKeys"},
};

KConfigGroup group(const char *name)
{
    return Factory::global().config()->group(name);
}

// Has one value for each row of `entries`, in the same order, so that an index into the result is
// also one into the table.
QVector<QVariant> valuesOf(const ApplicationSettings &settings)
{
    QVector<QVariant> values;
    for (const Entry &entry : entries)
        values.append(settings.property(entry.property));
    return values;
}
}

// A row marked `isLook` is skipped when the workbook brings its own look. For the others, a key
// that is absent gives the value of a freshly made ApplicationSettings, which also sets the type
// to read.
void read(ApplicationSettings *settings, bool hasOwnLook)
{
    const ApplicationSettings usual;
    for (const Entry &entry : entries) {
        if (!entry.isLook || !hasOwnLook)
            settings->setProperty(entry.property, group(entry.group).readEntry(entry.key, usual.property(entry.property)));
    }
}

Recorder::Recorder(const ApplicationSettings *settings)
    : m_settings(settings)
    , m_former(valuesOf(*settings))
{
}

// Compares with the values taken at construction, so `m_settings` must still be alive here.
// Something changed and then changed back is not written.
Recorder::~Recorder()
{
    const QVector<QVariant> values = valuesOf(*m_settings);
    for (int i = 0; i < values.size(); ++i) {
        if (values[i] != m_former[i])
            group(entries[i].group).writeEntry(entries[i].key, values[i]);
    }
}

// Whole minutes from seconds: 300 would become 5, and a remainder is dropped.
Files::Files()
    : autoSaveMinutes(VyDocument::defaultAutoSave() / 60)
{
}

// The members of a new Files serve as defaults for absent keys.
Files Files::read()
{
    const KConfigGroup stored = group("Parameters");
    Files files;
    files.recentFiles = stored.readEntry("NbRecentFile", files.recentFiles);
    files.autoSaveMinutes = stored.readEntry("AutoSave", files.autoSaveMinutes);
    files.hasBackups = stored.readEntry("BackupFile", files.hasBackups);
    return files;
}

void Files::write() const
{
    KConfigGroup stored = group("Parameters");
    stored.writeEntry("NbRecentFile", recentFiles);
    stored.writeEntry("AutoSave", autoSaveMinutes);
    stored.writeEntry("BackupFile", hasBackups);
}
}

// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyConfigAuthorPage.h"

#include "SettingsFile.h"

#include <KConfigGroup>
#include <KLocalizedString>
#include <QFormLayout>
#include <QLineEdit>
#include <VyComponentData.h>

// Lets the user edit three strings kept in the "Author" group of the config. The constructor makes
// a line edit per key, filled from that group, and notes both in `fields`; apply() walks the list
// and writes back what differs. What is typed stays in the line edits until apply() is called.
struct VyConfigAuthorPage::Private {
    struct Field {
        QString key;
        QLineEdit *edit;
    };
    QList<Field> fields;

    static KConfigGroup config() { return VyComponentData().config()->group("Author"); }
};

VyConfigAuthorPage::VyConfigAuthorPage(QWidget *parent)
    : QWidget(parent)
    , d(new Private)
{
    auto *layout = new QFormLayout(this);
    const auto addField = [&](const QString &key, const QString &label) {
        auto *edit = new QLineEdit(Private::config().readEntry(key, QString()), this);
        edit->setObjectName(key);
        layout->addRow(label, edit);
        d->fields.append({key, edit});
    };
    addField("creator", i18n("&Name:"));
    addField("email", i18n("&Email:"));
    addField("company", i18n("&Company:"));
}

VyConfigAuthorPage::~VyConfigAuthorPage() = default;

void VyConfigAuthorPage::apply()
{
    KConfigGroup author = Private::config();
    for (const Private::Field &field : qAsConst(d->fields)) {
        // Trimmed before the comparison: " Ann " over a stored "Ann" counts as unchanged.
        const QString text = field.edit->text().trimmed();
        if (text != author.readEntry(field.key, QString()))
            author.writeEntry(field.key, text);
    }
    // Otherwise the new entries stay in the config object and aren't synced here.
    if (SettingsFile::hasRoom())
        author.sync();
}

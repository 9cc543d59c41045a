// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFormatDialog.h"

#include "CarryOut.h"
#include "AutoFormatCommand.h"
#include "Selection.h"

#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyXmlDocument.h>
#include <VyXmlElement.h>

#include <KConfig>
#include <KConfigGroup>
#include <KLocalizedString>

#include <QComboBox>
#include <QFile>
#include <QLabel>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

namespace
{
constexpr int side = 4; // of the square of styles in a pattern

QString resource(const QString &fileName)
{
    return VyComponentData::findAllResources("sheet-styles", fileName, true).value(0);
}
}

AutoFormatDialog::AutoFormatDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
{
    setObjectName("AutoAutoFormatDialog");
    setCaption(i18n("Sheet Style"));
    m_choice = new QComboBox;
    m_choice->setObjectName("sheetStyle");
    m_preview = new QLabel;
    m_preview->setObjectName("preview");
    m_preview->setAlignment(Qt::AlignCenter);
    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(new QLabel(i18n("Select the sheet style to apply:")));
    layout->addWidget(m_choice);
    layout->addWidget(m_preview, 1);
    setMainWidget(page);
    m_choice->setFocus();

    const QStringList files = VyComponentData::findAllResources("sheet-styles", "*.tbxs", true);
    for (const QString &file : files) {
        const KConfig config(file, KConfig::SimpleConfig);
        const KConfigGroup group = config.group("Sheet-Style");
        m_sheetStyles.append({group.readEntry("Name"), group.readEntry("XML"), group.readEntry("Image")});
        m_choice->addItem(m_sheetStyles.last().name);
    }
    enableButtonOk(false);
    if (!m_sheetStyles.isEmpty())
        slotActivated(0);
    connect(m_choice, QOverload<int>::of(&QComboBox::activated), this, &AutoFormatDialog::slotActivated);
    connect(this, &KDialog::okClicked, this, &AutoFormatDialog::slotOk);
}

void AutoFormatDialog::slotActivated(int index)
{
    const QString name = m_sheetStyles[index].image;
    const QString file = resource(name);
    const QPixmap image(file);
    enableButtonOk(!image.isNull());
    m_preview->setPixmap(image);
    if (file.isEmpty())
        VyAsk::tell(VyAsk::Error, i18n("Could not find image %1.", name), this);
    else if (image.isNull())
        VyAsk::tell(VyAsk::Error, i18n("Could not load image %1.", file), this);
}

QList<Style> AutoFormatDialog::parsePattern(const VyXmlElement &pattern)
{
    QList<Style> styles;
    for (int i = 0; i < side * side; ++i)
        styles.append(Style());
    for (VyXmlElement cell = pattern.firstChildElement(); !cell.isNull(); cell = cell.nextSiblingElement()) {
        if (cell.localName() != "cell")
            continue;
        const int row = cell.attribute("row").toInt(), column = cell.attribute("column").toInt();
        Style style;
        if (row < 1 || row > side || column < 1 || column > side || !style.loadXML(cell.firstChildElement("format")))
            return {};
        styles[(row - 1) * side + column - 1] = style;
    }
    return styles;
}

void AutoFormatDialog::slotOk()
{
    const QString name = m_sheetStyles[m_choice->currentIndex()].pattern;
    const QString path = resource(name);
    if (path.isEmpty()) {
        VyAsk::tell(VyAsk::Error, i18n("Could not find sheet-style XML file '%1'.", name), this);
        return;
    }
    QFile file(path);
    VyXmlDocument document;
    const bool isRead = file.open(QIODevice::ReadOnly) && document.setContent(&file);
    const QList<Style> styles = isRead ? parsePattern(document.documentElement()) : QList<Style>();
    if (styles.isEmpty()) {
        VyAsk::tell(VyAsk::Error, i18n("Parsing error in sheet-style XML file %1.", name), this);
        return;
    }
    auto command = std::make_unique<AutoFormatCommand>();
    command->setStyles(styles);
    carryOut(std::move(command), m_selection->marked());
    accept();
}

// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ui/TestCanvas.h"

#include <Cell.h>
#include <Condition.h>
#include <Currency.h>
#include <DocBase.h>
#include <NamedAreaManager.h>
#include <Style.h>
#include <StyleManager.h>
#include <Validity.h>

#include <VyStore.h>

#include <QTemporaryDir>

#include <memory>

namespace Orvanta::Abacon
{
/// For tests of dialogs: two sheets, on the first cells of which hardly two look the same.
struct SampleWorkbook {
    // Sets up a small document with varied content for tests and can return it in saved form. The
    // constructor fills the first sheet, styles single cells through look() and adds a condition,
    // a validity rule, a comment, a link and a named area; the second sheet stays empty. Tests
    // work on sheet and selection, then may compare the results of saved(). Document and canvas
    // are owned here, the two plain pointers lead into them.
    DocBase doc;
    // Declared after the document, so it is destroyed first, while the map that it was given still
    // exists.
    std::unique_ptr<TestCanvas> canvas;
    Sheet *sheet;
    Selection *selection;

    SampleWorkbook()
    {
        doc.map()->styleManager()->createBuiltinStyles();
        sheet = doc.map()->addNewSheet("Data");
        doc.map()->addNewSheet("My Data");
        canvas = std::make_unique<TestCanvas>(doc.map());
        selection = &canvas->selection;

        // The array counts from 0 and cells from 1, so rows[3][1] goes to column 2, row 4. Its
        // formula doubles the 12.5 above it and gives 25.
        const char *const rows[][3] = {{"City", "Amount", "Day"}, {"Oslo", "12.5", "2024-03-05"}, {"Bergen", "-7", "2023-01-31"}, {"Oslo", "=B2*2", "2024-12-24"}};
        for (int row = 0; row < 4; ++row) {
            for (int column = 0; column < 3; ++column)
                cell(column + 1, row + 1).parseUserInput(rows[row][column]);
        }
        look(1, 1, [](Style &s) { s.setFontBold(true); s.setFontColor(Qt::red); s.setHAlign(Style::Center); });
        look(1, 2, [](Style &s) { s.setFontColor(Qt::darkGreen); s.setAngle(45); s.setBackgroundColor(Qt::yellow); });
        look(1, 3, [](Style &s) { s.setLeftBorderPen(QPen(Qt::black, 2)); s.setWrapText(true); s.setNotProtected(true); });
        look(2, 2, [](Style &s) { s.setFormatType(Format::Money); s.setCurrency(Currency("EUR")); s.setPrecision(3); });
        look(2, 3, [](Style &s) { s.setFontSize(10.5); s.setIndentation(7); s.setFloatColor(Style::NegativeRed); s.setPrefix("about "); });
        look(3, 3, [](Style &s) { s.setFontFamily("DejaVu Serif"); s.setBackgroundBrush(QBrush(Qt::blue, Qt::Dense4Pattern)); s.setDontPrintText(true); });

        Conditions conditions;
        // The 12.5 in this cell is greater than 10, so the condition is met.
        conditions.setConditionList({{Value(10), Value(), "Header", Conditional::Greater, QString()}});
        cell(2, 2).setConditions(conditions);
        Validity rule;
        rule.setRestriction(Validity::Number);
        rule.setCondition(Conditional::Greater);
        // The -7 in this cell lies above the minimum and so satisfies the rule.
        rule.setMinimumValue(Value(-1234567.25));
        cell(2, 3).setValidity(rule);
        cell(1, 1).setComment("Where it was");
        cell(1, 2).setLink("https://example.org/oslo");
        // One column wide and three rows high from column 2, row 2: B2 to B4, the amounts without
        // their heading.
        doc.map()->namedAreaManager()->insert(Region(QRect(2, 2, 1, 3), sheet), "Amounts");
    }

    Cell cell(int column, int row) const { return Cell(sheet, column, row); }

    template<typename Change>
    void look(int column, int row, const Change &change) const
    {
        // Starts from the cell's present style, so a change adds to what is set already instead of
        // replacing it.
        Style style = cell(column, row).style();
        change(style);
        cell(column, row).setStyle(style);
    }

    /// What a file would hold; the rest of the package tells when it was written.
    QByteArray saved()
    {
        // Removes the folder and the saved file on return. The store is declared later and
        // therefore closed before that.
        const QTemporaryDir folder;
        for (int i = 0; i < 3; ++i) // formulas calculate, then those that depend on them
            doc.map()->flushDamages();
        const QString path = folder.filePath("saved.ods");
        doc.saveNativeFormat(path);
        const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Read));
        QByteArray content, styles;
        store->extractFile("content.xml", content);
        store->extractFile("styles.xml", styles);
        return content + styles;
    }
};
}

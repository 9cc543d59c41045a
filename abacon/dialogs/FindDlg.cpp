// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FindDlg.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

using namespace Orvanta::Abacon;

// Adds options for searching cells to the platform's dialogs for finding and replacing. FindOption
// builds its controls inside the extension area that the dialog hands it, folded away at first,
// and translates their state into enums. When the area is folded or unfolded, adjustSize() tells
// the dialog around it to take a new size. Both dialogs hold a FindOption as a member and build it
// once their base class can provide the area.
FindOption::FindOption(QWidget *area)
{
    m_more = new QPushButton(i18n("More Options"));
    m_more->setObjectName("moreOptions");
    m_more->setAutoDefault(false);
    m_extension = new QWidget;
    m_entireSheet = new QCheckBox(i18n("Search entire sheet"));
    m_entireSheet->setObjectName("searchEntireSheet");
    m_searchIn = new QComboBox;
    m_searchIn->setObjectName("searchIn");
    // The order has to match SearchType, because searchType() turns the index straight into the
    // enum.
    m_searchIn->addItems({i18n("Cell Values"), i18n("Comments")});
    m_direction = new QComboBox;
    m_direction->setObjectName("searchDirection");
    // The same goes for SearchDirection: index 1 is DownThenAcross.
    m_direction->addItems({i18n("Across then Down"), i18n("Down then Across")});

    auto *const grid = new QGridLayout(m_extension);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->addWidget(m_entireSheet, 0, 0, 1, 2);
    const auto addRow = [&](const QString &text, QWidget *control, int row) {
        auto *const label = new QLabel(text);
        label->setBuddy(control);
        grid->addWidget(label, row, 0);
        grid->addWidget(control, row, 1);
    };
    addRow(i18n("Search in:"), m_searchIn, 1);
    addRow(i18n("Search direction:"), m_direction, 2);
    auto *const layout = new QVBoxLayout(area);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_more);
    layout->addWidget(m_extension);
    m_extension->hide();
    connect(m_more, &QPushButton::clicked, this, &FindOption::slotMoreOptions);
}

void FindOption::slotMoreOptions()
{
    // Holds the state after the click. isHidden() asks about the extension itself, so the answer
    // is right even while the dialog around it isn't on screen.
    const bool isShown = m_extension->isHidden();
    m_extension->setVisible(isShown);
    m_more->setText(isShown ? i18n("Fewer Options") : i18n("More Options"));
    Q_EMIT adjustSize();
}

FindOption::SearchType FindOption::searchType() const
{
    // The box is filled at construction and starts at index 0, which is CellValues.
    return SearchType(m_searchIn->currentIndex());
}

FindOption::SearchDirection FindOption::searchDirection() const
{
    return SearchDirection(m_direction->currentIndex());
}

bool FindOption::searchEntireSheet() const
{
    return m_entireSheet->isChecked();
}

FindDlg::FindDlg(QWidget *parent, const QString &name, long options, const QStringList &findStrings, bool hasSelection)
    : KFindDialog(parent, options, findStrings, hasSelection)
    , m_options(findExtension())
{
    setObjectName(name);
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Minimum);
    // Sizes the window once for each toggle, and the user may still change it afterwards.
    connect(&m_options, &FindOption::adjustSize, this, [this] { resize(sizeHint()); });
}

SearchDlg::SearchDlg(QWidget *parent, const QString &name, long options, const QStringList &findStrings, const QStringList &replaceStrings, bool hasSelection)
    : KReplaceDialog(parent, options, findStrings, replaceStrings, hasSelection)
    , m_options(findExtension())
{
    setObjectName(name);
    setWindowTitle(i18n("Replace"));
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Minimum);
    // Unlike in FindDlg the size is fixed, so each toggle has to set it anew to let the window
    // grow or shrink.
    connect(&m_options, &FindOption::adjustSize, this, [this] { setFixedSize(sizeHint()); });
}

QStringList SearchDlg::replacementHistory() const
{
    QStringList texts = KReplaceDialog::replacementHistory();
    // Removed before it is put in front, so that it doesn't appear twice: with "a" at hand, "b",
    // "a" becomes "a", "b".
    texts.removeAll(replacement());
    return QStringList(replacement()) + texts;
}

// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HeaderFooter.h"

#include "DocBase.h"
#include "Sheet.h"
#include "SheetPrint.h"

#include <VyAsk.h>
#include <VyDocumentInfo.h>

#include <KLocalizedString>
#include <KUser>

#include <QDate>
#include <QSysInfo>
#include <QTime>
#include <QUrl>

using namespace Orvanta::Abacon;

/// In the order in which they are filled in.
// clang-format off
constexpr const char *keywords[] = {
    I18N_NOOP("page"), I18N_NOOP("pages"), I18N_NOOP("file"), I18N_NOOP("name"), I18N_NOOP("time"),
    I18N_NOOP("date"), I18N_NOOP("author"), I18N_NOOP("email"), I18N_NOOP("org"), I18N_NOOP("sheet"),
};
// clang-format on

void HeaderFooter::setHeadFootLine(const QString &headLeft, const QString &headMid, const QString &headRight,
                                   const QString &footLeft, const QString &footMid, const QString &footRight)
{
    if (m_sheet->isProtected()) {
        VyAsk::ask({VyAsk::Error, i18n("You cannot change a protected sheet")});
        return;
    }
    m_headLeft = headLeft;
    m_headMid = headMid;
    m_headRight = headRight;
    m_footLeft = footLeft;
    m_footMid = footMid;
    m_footRight = footRight;
    if (m_sheet->doc())
        m_sheet->doc()->setModified(true);
}

void HeaderFooter::copyTexts(const HeaderFooter &other)
{
    Sheet *const sheet = m_sheet;
    *this = other;
    m_sheet = sheet;
}

void HeaderFooter::replaceHeadFootLineMacro(QString &text, const QString &keyword, const QString &replacement) const
{
    if (keyword != replacement)
        text.replace('<' + keyword + '>', '<' + replacement + '>');
}

QString HeaderFooter::localizeHeadFootLine(const QString &text) const
{
    QString localized = text;
    for (const char *keyword : keywords)
        replaceHeadFootLineMacro(localized, keyword, i18n(keyword));
    return localized;
}

QString HeaderFooter::delocalizeHeadFootLine(const QString &text) const
{
    QString plain = text;
    for (const char *keyword : keywords)
        replaceHeadFootLineMacro(plain, i18n(keyword), keyword);
    return plain;
}

QString HeaderFooter::completeHeading(const QString &text, int pageNumber, const QString &sheetName, int pageCount) const
{
    if (!text.contains('<'))
        return text;

    const DocBase *const doc = m_sheet->doc();
    const QUrl url = doc ? doc->url() : QUrl();
    const auto author = [doc](const char *key) { return doc ? doc->documentInfo()->authorInfo(key) : QString(); };
    const auto orElse = [](const QString &text, const QString &replacement) { return text.isEmpty() ? replacement : text; };
    const KUser user;

    const QString values[] = {
        QString::number(pageNumber),
        QString::number(pageCount > 0 ? pageCount : m_sheet->print()->pageCount()),
        url.toDisplayString(QUrl::PreferLocalFile),
        url.fileName(),
        QTime::currentTime().toString(Qt::TextDate),
        QDate::currentDate().toString(Qt::TextDate),
        orElse(author("creator"), user.property(KUser::FullName).toString()),
        orElse(author("email"), QString("%1@%2").arg(user.loginName(), QSysInfo::machineHostName())),
        author("company"),
        sheetName,
    };
    static_assert(std::size(values) == std::size(keywords));

    QString heading = text;
    for (size_t i = 0; i < std::size(keywords); ++i)
        heading.replace(QString('<' + QString(keywords[i]) + '>'), values[i]);
    return heading;
}

// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Types.h"

namespace WordBin
{
/// The number or bullet in front of a list paragraph.
struct ListInfo {
    enum Type {
        Bullet = 0,
        Number = 1,
        Picture = 2,
    };

    qint32 lsid = 0; ///< Never 0: paragraphs of one list share it.
    qint32 startAt = 0;
    bool startsAnew = false; ///< Where the paragraphs' `ilfo` first comes, though the list goes on.
    int restartsAfter = -1; ///< Only items of levels above this one begin the numbers anew; -1 = those of all above.
    quint8 nfc = 0; ///< Number format, 255 = none.
    bool isLegal = false; ///< The numbers of the levels above stand there in figures, too.
    quint8 jc = 0;
    quint8 follow = 0; ///< What stands behind the label: 0 tab, 1 space, 2 nothing.
    UString text; ///< Characters 0 to 8 stand for the number of that level.
    bool isSign = false; ///< The bullet looks like one of a symbol font, as large as it was there.
    P<Word97::CHP> chp;
    QString bulletPicture;
    int type = Bullet;
    SharedPtr<const ListInfo> above; ///< The level above, which the number may show; null at the first one.
};

class ParagraphProperties
{
public:
    explicit ParagraphProperties(const Word97::PAP &pap = {}, const SharedPtr<const ListInfo> &listInfo = {});

    const Word97::PAP &pap() const { return m_pap; }
    /// Null outside lists.
    const ListInfo *listInfo() const { return m_listInfo.data(); }

private:
    Word97::PAP m_pap;
    SharedPtr<const ListInfo> m_listInfo;
};

/// A style with all it inherits from its base styles.
class Style
{
public:
    enum Type {
        Paragraph = 1,
        Character = 2,
    };
    static constexpr quint16 noBase = 4095;

    Style(const UString &name, quint16 sti, int type, quint16 base, quint16 next, const Word97::CHP &chp,
          const ParagraphProperties &paragraphProperties);

    UString name() const { return m_name; }
    quint16 sti() const { return m_sti; }
    quint16 followingStyle() const { return m_next; }
    quint16 baseStyle() const { return m_base; }
    int type() const { return m_type; }
    const Word97::CHP &chp() const { return m_chp; }
    const ParagraphProperties &paragraphProperties() const { return m_paragraphProperties; }

private:
    UString m_name;
    quint16 m_sti;
    int m_type;
    quint16 m_base;
    quint16 m_next;
    Word97::CHP m_chp;
    ParagraphProperties m_paragraphProperties;
};

class StyleSheet
{
public:
    StyleSheet() = default;
    /// Null entries are gaps.
    explicit StyleSheet(const QVector<SharedPtr<const Style>> &styles);

    int size() const { return m_styles.size(); }
    /// Null for gaps and beyond the end.
    const Style *styleByIndex(int istd) const;
    /// The style that the program itself knows by this number, null without one.
    const Style *styleByID(int sti) const;

private:
    QVector<SharedPtr<const Style>> m_styles;
};
}

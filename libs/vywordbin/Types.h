// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QSharedPointer>
#include <QString>
#include "Word97.h"

namespace WordBin
{
using UString = QString;
template<class T> using SharedPtr = QSharedPointer<T>;
template<class T> using P = SharedPtr<const T>;

struct FootnoteData {
    int type = 0; ///< 1 = endnote.
    bool autoNumbered = false;
};

struct BookmarkData {
    quint32 startCP = 0;
    quint32 endCP = 0;
    UString name;
};

/// Who has written a comment, and when.
struct AnnotationData {
    int number = 0;
    UString author, initials;
    quint32 time = 0; ///< As in a Word97::Revision.
    bool hasRange = false; ///< It is told where the text begins that it speaks of; annotationRangeEnd() tells where that ends.
};

struct PictureData {
    P<Word97::PICF> picf;
    quint32 fcPic = 0; ///< Where the picture begins in the data stream, behind its head.
    qint16 hpsPos = 0; ///< How far it is raised in its line, in half points.
    quint32 object = 0; ///< The embedded object that it shows. Without `picf` the object itself has the picture.
};

struct AssociatedStrings {
    UString title, subject, author, keywords, comments, lastRevBy;
};

struct HeaderData {
    enum Type {
        HeaderEven = 1,
        HeaderOdd = 2,
        FooterEven = 4,
        FooterOdd = 8,
        HeaderFirst = 16,
        FooterFirst = 32,
    };
};

/// Floating drawings: the one at `startCP[i]`, counted from the start of its part of the text, lies at `fspa[i]`.
struct FspaTable {
    QVector<quint32> startCP;
    QVector<Word97::FSPA> fspa;
};

/// The floating drawings of body and headers; null where there are none.
struct Drawings {
    const FspaTable *body = nullptr;
    const FspaTable *header = nullptr;
};

/**
 * Replays a part of the document that stands elsewhere in the file, through the parser's handlers.
 *
 * It may be copied and called later, as long as the parser lives.
 */
class FunctorBase
{
public:
    virtual ~FunctorBase() = default;
    virtual void operator()() const = 0;
};

template<class Owner, class Data>
class Functor : public FunctorBase
{
public:
    explicit Functor(std::function<void()> replay)
        : f(std::move(replay))
    {
    }
    void operator()() const override { f(); }

private:
    std::function<void()> f;
};

class Parser9x;
struct ParagraphData;
struct TableRowData;
using HeaderFunctor = Functor<Parser9x, HeaderData>;
using FootnoteFunctor = Functor<Parser9x, FootnoteData>;
using AnnotationFunctor = Functor<Parser9x, AnnotationData>;
using ParagraphFunctor = Functor<Parser9x, ParagraphData>;
using TableRowFunctor = Functor<Parser9x, TableRowData>;
}

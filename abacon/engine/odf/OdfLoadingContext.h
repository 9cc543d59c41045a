// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyXmlElement.h>

#include <QHash>
#include <QString>

#include <algorithm>

class VyOdfLoadingContext;
class VyShapeLoadingContext;

namespace Orvanta::Abacon
{
/// What the readers of sheets and cells share while a file is loaded.
class OdfLoadingContext
{
public:
    explicit OdfLoadingContext(VyOdfLoadingContext &context)
        : odfContext(context) { }

    VyOdfLoadingContext &odfContext;
    VyShapeLoadingContext *shapeContext = nullptr;
    QHash<QString, VyXmlElement> validationElements; // by name

    /// Whether a cell may be filled that is not in the file, but repeats another one there. A file of a
    /// few bytes can ask for billions; formulas cost more than constants.
    bool mayRepeat(int cost)
    {
        m_repetitions = std::min(m_repetitions + cost, mostRepetitions + 1);
        return !isTooLarge();
    }
    bool isTooLarge() const { return m_repetitions > mostRepetitions; }

private:
    static constexpr int mostRepetitions = 10000000;
    int m_repetitions = 0;
};
}

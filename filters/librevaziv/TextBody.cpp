// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Units.h"
#include "Utils.h"
#include "XmlWriteBuffer.h"

#include <QScopedValueRollback>
#include <VyXmlWriter.h>

namespace REVAZIV
{
void DrawingMLReader::resetTextBody()
{
    m_openListLevels = 0;
    m_currentListLevel = 0;
    m_previousListStyleName.clear();
    m_labelColors.clear();
    m_numberedLists.clear();
}

/// Between two paragraphs the innermost list is open, and a list and its item for each level around it.
void DrawingMLReader::closeLists()
{
    closeListsDownTo(0);
}

void DrawingMLReader::closeListsDownTo(int level)
{
    for (; m_openListLevels > level; --m_openListLevels) {
        m_bodyWriter->endElement(); // text:list
        if (m_openListLevels > 1)
            m_bodyWriter->endElement(); // text:list-item
    }
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_txBody(txBodyCaller caller)
{
    // The shape may stand in the middle of a paragraph of the host.
    const QScopedValueRollback<VyGenStyle> paragraphStyle(m_currentParagraphStyle), textStyle(m_currentTextStyle),
        listStyle(m_currentListStyle);
    const QScopedValueRollback<Utils::ParagraphBulletProperties> bullet(m_currentBulletProperties);
    const QScopedValueRollback<int> level(m_currentListLevel);

    resetTextBody();
    Utils::XmlWriteBuffer paragraphs; // how the text lies in the shape may give that another outline
    Status status;
    {
        Utils::BodyWriterScope scope(paragraphs, m_bodyWriter);
        const auto readChild = [this] {
            if (isElement("a:bodyPr"))
                read_bodyPr();
            else if (isElement("a:lstStyle"))
                read_lstStyle();
            else if (isElement("a:p"))
                read_DrawingML_p();
        };
        status = readElement(qualifiedName().toLatin1(), readChild);
        closeLists();
    }
    const bool isBoxed = caller != TxBodyPlain && !hasConvertiblePresetGeometry() && !isLine();
    if (isBoxed)
        m_bodyWriter->startElement("draw:text-box");
    paragraphs.releaseWriter();
    if (isBoxed)
        m_bodyWriter->endElement();
    return status;
}

void DrawingMLReader::applyBodyPropertiesDefaults()
{
    const auto setMissing = [](QString &value, const char *otherwise) {
        if (value.isEmpty())
            value = QLatin1String(otherwise);
    };
    setMissing(m_bodyAnchor, "top");
    setMissing(m_bodyInsetTop, "45720");
    setMissing(m_bodyInsetBottom, "45720");
    setMissing(m_bodyInsetLeft, "91440");
    setMissing(m_bodyInsetRight, "91440");
}

/// By a quarter: then its lines run up or down, and are as long as the shape is high.
void DrawingMLReader::turnBody(int rot)
{
    const int turn = ((directionTurn() + rot) % fullTurn + fullTurn) % fullTurn;
    if (turn % halfTurn == quarterTurn)
        m_bodyDirection = turn == quarterTurn ? "vert" : "vert270";
    else
        m_textRot = rot;
}

DrawingMLReader::Status DrawingMLReader::read_bodyPr()
{
    static const QHash<QString, QString> anchors{{"t", "top"}, {"b", "bottom"}, {"ctr", "middle"}, {"just", "justify"}};
    const QXmlStreamAttributes attributes = this->attributes();
    static_cast<DrawingMLBody &>(*this) = DrawingMLBody();
    m_bodyAnchor = anchors.value(attributeValueString(attributes, "anchor"));
    m_bodyInsetTop = attributeValueString(attributes, "tIns");
    m_bodyInsetBottom = attributeValueString(attributes, "bIns");
    m_bodyInsetLeft = attributeValueString(attributes, "lIns");
    m_bodyInsetRight = attributeValueString(attributes, "rIns");
    m_bodyWrap = attributeValueString(attributes, "wrap");
    m_bodyDirection = attributeValueString(attributes, "vert");
    m_bodyColumns = attributeValueString(attributes, "numCol");
    m_bodyColumnGap = attributeValueString(attributes, "spcCol");
    m_bodyCentered = attributeValueString(attributes, "anchorCtr");
    turnBody(attributes.value("rot").toInt());
    const auto readChild = [this] {
        if (isElement("a:spAutoFit")) {
            m_bodyAutoFit = m_bodyShapeFitsText = true;
        } else if (isElement("a:normAutofit")) {
            const auto fraction = [this](const char *attribute, qreal otherwise) {
                bool isNumber = false;
                const qreal value = Utils::ST_Percentage_withOoxmlcommonFix_to_double(attributeValueString(this->attributes(), attribute), isNumber);
                return isNumber && value > 0 ? qMin(value, 1.0) : otherwise;
            };
            m_bodyAutoFit = true;
            m_bodyFontScale = fraction("fontScale", 1);
            m_bodyLineReduction = fraction("lnSpcReduction", 0);
        }
    };
    const Status status = readElement(qualifiedName().toLatin1(), readChild);
    bodyPropertiesRead();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_lstStyle()
{
    m_currentListStyle = VyGenStyle(VyGenStyle::ListAutoStyle);
    m_currentBulletProperties.clear();
    m_levelBulletProperties.clear();
    m_levelParagraphStyles.clear();
    m_levelTextStyles.clear();
    m_levelTextColors.clear();
    m_levelBulletColors.clear();
    startListStyle();
    const Status status = readElement("a:lstStyle", [this] { return read_lvlpPr(); });
    finishListStyle();
    m_currentListLevel = 0;
    return status;
}
}

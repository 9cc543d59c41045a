// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QObject>

/// The paper of a report. Definitions are read into pixels of the screen.
class VYREPORT_EXPORT ReportPageOptions : public QObject
{
    Q_OBJECT
public:
    enum PageOrientation {
        Landscape = 0,
        Portrait = 1,
    };

    explicit ReportPageOptions(QObject *parent = nullptr);
    ReportPageOptions(const ReportPageOptions &other);
    ReportPageOptions &operator=(const ReportPageOptions &other);

    double getMarginTop() const { return m_values.marginTop; }
    void setMarginTop(double margin) { change(m_values.marginTop, margin); }
    double getMarginBottom() const { return m_values.marginBottom; }
    void setMarginBottom(double margin) { change(m_values.marginBottom, margin); }
    double getMarginLeft() const { return m_values.marginLeft; }
    void setMarginLeft(double margin) { change(m_values.marginLeft, margin); }
    double getMarginRight() const { return m_values.marginRight; }
    void setMarginRight(double margin) { change(m_values.marginRight, margin); }

    /// The name of a page format, "Custom" or "Labels".
    QString getPageSize() const { return m_values.pageSize; }
    void setPageSize(const QString &size) { change(m_values.pageSize, size); }
    /// Only for the page size "Custom".
    double getCustomWidth() const { return m_values.customWidth; }
    void setCustomWidth(double width) { change(m_values.customWidth, width); }
    double getCustomHeight() const { return m_values.customHeight; }
    void setCustomHeight(double height) { change(m_values.customHeight, height); }
    /// Only for the page size "Labels": the name of a `LabelSizeInfo`.
    QString getLabelType() const { return m_values.labelType; }
    void setLabelType(const QString &type) { change(m_values.labelType, type); }

    PageOrientation getOrientation() const { return m_values.orientation; }
    void setOrientation(PageOrientation orientation) { change(m_values.orientation, orientation); }
    bool isPortrait() const { return m_values.orientation == Portrait; }
    void setPortrait(bool portrait) { setOrientation(portrait ? Portrait : Landscape); }

    /// The whole page in pixels of the screen; of labels, their sheet.
    double widthPx() const;
    double heightPx() const;

Q_SIGNALS:
    void pageOptionsChanged();

private:
    struct Values {
        double marginTop = 1;
        double marginBottom = 1;
        double marginLeft = 1;
        double marginRight = 1;
        QString pageSize = QStringLiteral("Letter");
        double customWidth = 8.5;
        double customHeight = 11;
        PageOrientation orientation = Portrait;
        QString labelType;
    };

    template<class Value> void change(Value &value, const Value &newValue)
    {
        if (value == newValue)
            return;
        value = newValue;
        emit pageOptionsChanged();
    }
    QString paper() const;

    Values m_values;
};

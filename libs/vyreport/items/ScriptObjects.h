// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QSizeF>
#include <QVariant>

class VyReportItemBase;
class VyReportItemCheck;
class VyReportItemField;
class VyReportItemImage;
class VyReportItemLabel;
class VyReportItemText;

/// What the scripts of a report see of its items: the slots. A script may keep them longer than the item lives.
namespace Scripting
{
/// All lengths are points.
class Item : public QObject
{
    Q_OBJECT
public Q_SLOTS:
    QPointF position() const;
    void setPosition(const QPointF &position);
    QSizeF size() const;
    void setSize(const QSizeF &size);

protected:
    explicit Item(VyReportItemBase *item);

    QVariant value(const char *property) const;
    void setValue(const char *property, const QVariant &value);

private:
    QPointer<VyReportItemBase> m_item;
};

class FramedItem : public Item
{
    Q_OBJECT
public Q_SLOTS:
    QColor foregroundColor() const { return value("foreground-color").value<QColor>(); }
    void setForegroundColor(const QColor &color) { setValue("foreground-color", color); }
    QColor lineColor() const { return value("line-color").value<QColor>(); }
    void setLineColor(const QColor &color) { setValue("line-color", color); }
    int lineWeight() const { return value("line-weight").toInt(); }
    void setLineWeight(int weight) { setValue("line-weight", weight); }
    int lineStyle() const { return value("line-style").toInt(); }
    /// A `Qt::PenStyle`; any other number gives a solid line.
    void setLineStyle(int style);

protected:
    using Item::Item;
};

/// Alignments are -1 for left or top, 0 for the middle and 1 for right or bottom.
class TextItem : public FramedItem
{
    Q_OBJECT
public Q_SLOTS:
    int horizontalAlignment() const;
    void setHorizonalAlignment(int alignment);
    int verticalAlignment() const;
    void setVerticalAlignment(int alignment);
    QColor backgroundColor() const { return value("background-color").value<QColor>(); }
    void setBackgroundColor(const QColor &color) { setValue("background-color", color); }
    int backgroundOpacity() const { return value("background-opacity").toInt(); }
    void setBackgroundOpacity(int percent) { setValue("background-opacity", percent); }

protected:
    using FramedItem::FramedItem;
};

class Label : public TextItem
{
    Q_OBJECT
public:
    explicit Label(VyReportItemLabel *item);

public Q_SLOTS:
    QString caption() const { return value("caption").toString(); }
    void setCaption(const QString &caption) { setValue("caption", caption); }
};

class Field : public TextItem
{
    Q_OBJECT
public:
    explicit Field(VyReportItemField *item);

public Q_SLOTS:
    QString source() const { return value("item-data-source").toString(); }
    void setSource(const QString &source) { setValue("item-data-source", source); }
};

class Text : public TextItem
{
    Q_OBJECT
public:
    explicit Text(VyReportItemText *item);

public Q_SLOTS:
    QString source() const { return value("item-data-source").toString(); }
    void setSource(const QString &source) { setValue("item-data-source", source); }
    /// What stands in the file becomes the item's text; so does the message that it can't be read.
    void loadFromFile(const QString &fileName);
};

class Check : public FramedItem
{
    Q_OBJECT
public:
    explicit Check(VyReportItemCheck *item);

public Q_SLOTS:
    bool value() const;
    void setValue(bool val);
    void setValue() { setValue(true); }
    QString checkStyle() const { return Item::value("check-style").toString(); }
    void setCheckStyle(const QString &style) { Item::setValue("check-style", style); }

private:
    QPointer<VyReportItemCheck> m_check;
};

class Image : public Item
{
    Q_OBJECT
public:
    explicit Image(VyReportItemImage *item);

public Q_SLOTS:
    QString resizeMode() const { return value("resize-mode").toString(); }
    /// "Stretch"; anything else clips.
    void setResizeMode(const QString &mode);
    /// A picture in Base64.
    void setInlineImage(const QByteArray &data);
    void loadFromFile(const QVariant &fileName);

private:
    QPointer<VyReportItemImage> m_image;
};
}

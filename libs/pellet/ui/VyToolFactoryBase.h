// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>
#include <QObject>

class VyCanvasBase;
class VyToolBase;

/// Makes the tools of one kind, one for each canvas.
class PELLETUI_EXPORT VyToolFactoryBase : public QObject
{
    Q_OBJECT
public:
    explicit VyToolFactoryBase(const QString &id);
    ~VyToolFactoryBase() override;

    virtual VyToolBase *createTool(VyCanvasBase *canvas) = 0;

    /// The type of tools that appear when shapes need them. After a comma may stand the application that always shows the tool.
    static QString dynamicToolType();

    QString id() const;
    QString toolTip() const;
    QString iconName() const;
    QString toolType() const;
    int priority() const;
    QString activationShapeId() const;

    void setToolTip(const QString &toolTip);
    void setIconName(const QString &name);
    void setToolType(const QString &type);
    void setPriority(int priority); ///< The lowest one comes first.
    /// The kind of shape that a double click opens with this tool; "pellet/always" for what lies beside all shapes.
    void setActivationShapeId(const QString &id);

private:
    struct Private;
    std::unique_ptr<Private> d;
};

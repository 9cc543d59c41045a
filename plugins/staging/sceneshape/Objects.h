// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Vector3D.h"

#include <memory>
#include <optional>
#include <VyShapeContainer.h>
#include <vector>

// A small tree of scene objects that is read from ODF, held and written back. SceneObject and
// SolidObject each join two bases: Object3D, through which a scene owns and saves its objects, and
// a shape class, which handles the attributes shared with other shapes. Loading runs down the tree
// through loadOdf. Saving enters at saveOdf of the top-level scene and goes on through
// saveObjectOdf, which writes one element per object. Properties of styles take a path of their
// own, through loadStyle and saveStyle.
class SceneObject;
class Vy3dScene;

/// Something in a scene. Nothing here is shown in three dimensions, only kept.
class Object3D
{
public:
    explicit Object3D(SceneObject *parent);
    // Virtual because scenes delete their objects through pointers to this class.
    virtual ~Object3D();

    virtual bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context);
    virtual void saveOdf(VyShapeSavingContext &context) const;
    // Unlike saveOdf, this writes the object wherever it stands in the tree. The version here adds
    // to an element already begun, so overrides have to begin theirs first.
    virtual void saveObjectOdf(VyShapeSavingContext &context) const;

private:
    SceneObject *m_parent; // may be null
    QString m_transform;
};

/// A scene on a page, or one inside another scene.
class SceneObject : public Object3D, public VyShapeContainer
{
public:
    SceneObject(SceneObject *parent, bool topLevel);
    // Defined in the source file, where Vy3dScene is a complete type, as m_scene needs for
    // deleting it.
    ~SceneObject() override;

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    void paintComponent(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;
    void saveObjectOdf(VyShapeSavingContext &context) const override;
    void waitUntilReady() const override;

private:
    template<class Object> void addObject(const VyXmlElement &element, VyShapeLoadingContext &context);

    // Decides whether position and size are read and written, whether m_scene is loaded and
    // whether saveOdf writes anything.
    bool m_isTopLevel;
    std::unique_ptr<Vy3dScene> m_scene; // of top-level scenes, once loaded
    // Owns the objects, in the order of the document; the container base knows the same ones as
    // shapes.
    std::vector<std::unique_ptr<Object3D>> m_objects;
};

/// An object that is a shape only for the sake of its scene.
class SolidObject : public Object3D, public VyShape
{
public:
    using Object3D::Object3D;
    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;

protected:
    // Leaves the element open: the caller can add attributes of its own and must end it.
    void startElement(const char *name, VyShapeSavingContext &context) const;
};

class Sphere : public SolidObject
{
public:
    using SolidObject::SolidObject;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveObjectOdf(VyShapeSavingContext &context) const override;

private:
    Vector3D m_center;
    Vector3D m_size;
};

class Cube : public SolidObject
{
public:
    using SolidObject::SolidObject;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveObjectOdf(VyShapeSavingContext &context) const override;

private:
    Vector3D m_minEdge;
    Vector3D m_maxEdge;
};

/// Made by moving or turning an outline.
class SweptObject : public SolidObject
{
public:
    using SolidObject::SolidObject;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;

protected:
    void loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    QString saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const override;
    void saveOutline(const char *name, VyShapeSavingContext &context) const;

private:
    // Outline and view box are kept as the text they came in; nothing computes with them.
    QString m_path;
    QString m_viewBox;
    bool m_closeFront = true;
    bool m_closeBack = true;
    double m_backScale = 1;
};

class Extrude : public SweptObject
{
public:
    using SweptObject::SweptObject;
    void saveObjectOdf(VyShapeSavingContext &context) const override;

protected:
    void loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    QString saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const override;

private:
    std::optional<double> m_depth; // in points; each program has a default of its own
};

class Rotate : public SweptObject
{
public:
    using SweptObject::SweptObject;
    void saveObjectOdf(VyShapeSavingContext &context) const override;

protected:
    void loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    QString saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const override;

private:
    int m_horizontalSegments = -1; // not set
    int m_verticalSegments = -1;
    double m_endAngle = 360;
};

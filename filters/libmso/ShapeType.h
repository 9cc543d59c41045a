// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// The numbers of those shape types that are treated in a way of their own. All outlines are in PresetShapes.cpp.
namespace ShapeType
{
enum {
    NotPrimitive = 0,
    Rectangle = 1,
    Ellipse = 3,
    Arc = 19,
    Line = 20,
    Can = 22,
    Ring = 23,
    FirstTextShape = 24,
    LastTextShape = 31,
    StraightConnector = 32,
    FirstBentConnector = 33,
    FirstCurvedConnector = 37,
    LastConnector = 40,
    Forbidden = 57,
    Heart = 74,
    PictureFrame = 75,
    LeftBracket = 85,
    RightBrace = 88,
    BlockArc = 95,
    CircularArrow = 99,
    NotchedCircularArrow = 100,
    FirstWordArt = 136,
    LastWordArt = 175,
    BracketPair = 185,
    BracePair = 186,
    FirstButton = 189,
    LastButton = 200,
    HostControl = 201, ///< An embedded object or a control: it shows itself as a picture.
    TextBox = 202,
    NoShape = 0x0FFF
};

constexpr bool isConnector(int type)
{
    return type >= StraightConnector && type <= LastConnector;
}
}

#pragma once

#include "engine/objects/SceneObject.h"

#include <variant>

namespace XGUI
{

enum class RichType : std::int32_t
{
    TEXT = 0,
    IMAGE = 1,
    ANIM = 2,
    NEWLINE = 3
};

enum class RichAlignType : std::int32_t
{
    DESIGN_CENTER = 0,
    LEFT_TOP = 1
};

/// What one tag of a rich text says.
struct LRichElement
{
    Color color = c_white;
    std::string data; ///< told when it is clicked
};

struct LRichElementText : LRichElement
{
    std::string txt;
    std::int32_t fontSize = 0;
    bool isUnderLine = false;
    bool isOutLine = false;
    Color outLineColor = c_black;
    bool isGradient = false;
    Color topColor = c_black;
    Color bottomColor = c_black;

    /// Whether the characters of both can stand in one text.
    bool isSameStyle(const LRichElementText& other) const;
};

/// Keeps room for a picture.
struct LRichElementImage : LRichElement
{
    std::string path;
    float customWidth = 30;
    float customHeight = 30;
};

struct LRichElementAnim : LRichElementImage
{
    float fs = 15; ///< frames a second
};

struct LRichElementNewline : LRichElement
{
};

/// In the order of `RichType`.
using AnyRichElement =
    std::variant<LRichElementText, LRichElementImage, LRichElementAnim, LRichElementNewline>;

/// A character, a box or a line break on its way to its place.
struct LRenderElement
{
    RichType type;
    const LRichElement* element; ///< that it comes from
    std::int32_t width;
    std::int32_t height;
    std::string strChar; ///< of a text; in the end all characters of its run
    std::int32_t x = 0;

    const LRichElementText& style() const { return static_cast<const LRichElementText&>(*element); }
};

/// A child that shows a piece of a rich text, or waits until one needs it.
struct LRichCacheElement
{
    bool isUse = false;
    Ref<SceneObject> node;
    std::string data;

    REGISTERED_VALUE(LRichCacheElement)
};

} // namespace XGUI

ENUMERATION(XGUI::RichType)
ENUMERATION(XGUI::RichAlignType)

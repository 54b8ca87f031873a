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

/// Content of one tag of a rich text.
struct LRichElement
{
    Color color = c_white;
    std::string data; ///< passed to the click handler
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

    /// Whether both can share one text.
    bool isSameStyle(const LRichElementText& other) const;
};

/// Empty space for an image.
struct LRichElementImage : LRichElement
{
    std::string path;
    float customWidth = 30;
    float customHeight = 30;
};

struct LRichElementAnim : LRichElementImage
{
    float fs = 15; ///< frames per second
};

struct LRichElementNewline : LRichElement
{
};

/// In the order of `RichType`.
using AnyRichElement =
    std::variant<LRichElementText, LRichElementImage, LRichElementAnim, LRichElementNewline>;

/// Character, box or line break during layout.
struct LRenderElement
{
    RichType type;
    const LRichElement* element; ///< element that it belongs to
    std::int32_t width;
    std::int32_t height;
    std::string strChar; ///< characters; finally those of the whole run
    std::int32_t x = 0;

    const LRichElementText& style() const { return static_cast<const LRichElementText&>(*element); }
};

/// Child object that shows a part of a rich text, or waits for reuse.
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

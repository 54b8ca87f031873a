#pragma once

#include "engine/rendering/textures/Texture.h"

class DrawList;
struct View;

enum class GuiAlignment : std::uint8_t
{
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

/// The look of one kind of element.
struct GuiStyle
{
    int fontSize = 13;
    GuiAlignment alignment = GuiAlignment::UpperLeft;
    bool richText = true;
    Color textColor = c_white;

    REGISTERED_VALUE(GuiStyle)
};

/// A width and a height that an element is to have; 0 leaves it to the element.
struct GuiSize
{
    float width = 0;
    float height = 0;

    REGISTERED_VALUE(GuiSize)
};

/// For components that show elements of the immediate-mode GUI: called once a frame, after all cameras.
class GuiHook
{
public:
    GuiHook();
    GuiHook(const GuiHook&) = delete;
    virtual ~GuiHook();
    virtual void OnGui() = 0;
};

/// Elements for tools and overlays that are named anew in each frame, inside `OnGui`. Pixels count from the upper
/// left corner. Without a rectangle, elements follow each other downwards, or to the right in a horizontal group.
class Gui
{
public:
    REGISTERED_VALUE(Gui)

    /// An image goes before the text, as high as a line.
    static void Label(std::string_view text, const GuiStyle& style = labelStyle(), GuiSize size = {},
                      Texture* image = nullptr);
    static void Label(Rect rect, std::string_view text, const GuiStyle& style = labelStyle());
    static void Image(Rect rect, Texture* image);
    /// True once for each press.
    static bool Button(std::string_view text, const GuiStyle& style = buttonStyle(), GuiSize size = {});
    static bool Button(Rect rect, std::string_view text, const GuiStyle& style = buttonStyle());
    /// Gives the text as the player has changed it.
    static std::string TextField(std::string text, int maxCharacters = 0, GuiSize size = {});
    static void Space(float pixels);

    static void BeginArea(Rect rect);
    static void EndArea();
    static void BeginHorizontal();
    static void EndHorizontal();

    static inline Color contentColor = c_white;    ///< multiplies texts and images
    static inline Color backgroundColor = c_white; ///< multiplies what lies behind them

    /// Copies to change and hand in.
    static GuiStyle labelStyle() { return {}; }
    static GuiStyle buttonStyle() { return {13, GuiAlignment::MiddleCenter}; }

    /// For tests: the next pass takes the button with that caption as pressed.
    static void Press(std::string caption);

    /// Lets all hooks show their elements, and gives what came of it to the frame's last view.
    static void RunHooks();
    static void AddDraws(const View& view, DrawList& list);
};

ENUMERATION(GuiAlignment)

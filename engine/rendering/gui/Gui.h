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

/// Style of an element.
struct GuiStyle
{
    int fontSize = 13;
    GuiAlignment alignment = GuiAlignment::UpperLeft;
    bool richText = true;
    Color textColor = c_white;

    REGISTERED_VALUE(GuiStyle)
};

/// Requested width and height of an element; 0 for its natural size.
struct GuiSize
{
    float width = 0;
    float height = 0;

    REGISTERED_VALUE(GuiSize)
};

/// Interface of components that show immediate-mode GUI elements: called once a frame, after all cameras.
class GuiHook
{
public:
    GuiHook();
    GuiHook(const GuiHook&) = delete;
    virtual ~GuiHook();
    virtual void OnGui() = 0;
};

/// Immediate-mode GUI for tools and overlays, for use in `OnGui`. Coordinates are pixels from the upper left
/// corner. Without a rectangle, elements are placed below each other, or side by side in a horizontal group.
class Gui
{
public:
    REGISTERED_VALUE(Gui)

    /// An image is placed before the text, as high as a line.
    static void Label(std::string_view text, const GuiStyle& style = labelStyle(), GuiSize size = {},
                      Texture* image = nullptr);
    static void Label(Rect rect, std::string_view text, const GuiStyle& style = labelStyle());
    static void Image(Rect rect, Texture* image);
    /// Returns true once for each press.
    static bool Button(std::string_view text, const GuiStyle& style = buttonStyle(), GuiSize size = {});
    static bool Button(Rect rect, std::string_view text, const GuiStyle& style = buttonStyle());
    /// Returns the text with the player's changes.
    static std::string TextField(std::string text, int maxCharacters = 0, GuiSize size = {});
    static void Space(float pixels);

    static void BeginArea(Rect rect);
    static void EndArea();
    static void BeginHorizontal();
    static void EndHorizontal();

    static inline Color contentColor = c_white;    ///< multiplied with texts and images
    static inline Color backgroundColor = c_white; ///< multiplied with their backgrounds

    /// Default styles, as copies to change.
    static GuiStyle labelStyle() { return {}; }
    static GuiStyle buttonStyle() { return {13, GuiAlignment::MiddleCenter}; }

    /// For tests: presses the button with that caption in the next frame.
    static void Press(std::string caption);

    /// Calls all hooks and draws the elements over the frame.
    static void RunHooks();
    static void AddDraws(const View& view, DrawList& list);
};

ENUMERATION(GuiAlignment)

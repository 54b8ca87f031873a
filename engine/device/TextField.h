#pragma once

#include "engine/device/Key.h"
#include "engine/objects/Math.h"

#include <string_view>

/// An input field while it has the focus. What the player types goes to it in order, at the frame's start.
/// One that is no engine object must give up the focus before it ends.
class TextField
{
public:
    virtual ~TextField() = default;

    virtual void OnTyped(std::string_view text) = 0;
    /// What an input method is still putting together, such as a Chinese word; empty once that is over.
    virtual void OnComposition(std::string_view text) = 0;
    /// Every key pressed, those that type a character too, and again while it is held down.
    virtual void OnKey(Key key) = 0;
    /// Where the next character comes, in the screen's pixels, so that the input method can open its list there.
    virtual Rect caretOnScreen() const { return {}; }
};

#pragma once

#include "engine/device/Key.h"
#include "engine/objects/Math.h"

#include <string_view>

/// Interface of an input field that has the focus. Input reaches it in order, at the start of the frame.
/// A field that is no engine object must release the focus before it is destroyed.
class TextField
{
public:
    virtual ~TextField() = default;

    virtual void OnTyped(std::string_view text) = 0;
    /// Unconfirmed text of an input method, such as a Chinese word; empty at its end.
    virtual void OnComposition(std::string_view text) = 0;
    /// Called for every key press, also of keys that type a character, and for repetitions.
    virtual void OnKey(Key key) = 0;
    /// Caret position in screen pixels, where the input method opens its list.
    virtual Rect caretOnScreen() const { return {}; }
};

#pragma once

#include "engine/device/Key.h"
#include "engine/device/Touch.h"

class TextField;

/// Keyboard, mouse and touch input. The state is constant during a frame, fixed steps included. Positions are
/// pixels from the lower left.
class Input
{
public:
    REGISTERED_VALUE(Input)

    // While a text field is edited, keys are its alone, but for Control and the like and the one that ends the edit.

    static bool GetKey(Key key); ///< whether it is held down
    static bool GetKeyDown(Key key);
    static bool GetKeyUp(Key key);
    static bool anyKey(); ///< whether any key or mouse button is held down, even in a text field

    /// Buttons: 0 left, 1 right, 2 middle.
    static bool GetMouseButton(int button);
    static bool GetMouseButtonDown(int button);
    static bool GetMouseButtonUp(int button);
    static Vector2 mousePosition();
    static Vector2 mouseScroll(); ///< 1 a notch, away from the player
    /// The first finger on the screen also moves the mouse and presses its left button, until a real mouse is used.
    /// Whoever handles touches must not take those for clicks of their own.
    static bool mouseIsTouch();
    /// That finger, its last frame included; -1 without.
    static int mouseFinger();

    /// Current touches, the oldest first.
    static const std::vector<Touch>& touches();
    static int touchCount() { return static_cast<int>(touches().size()); }
    static Touch GetTouch(int index) { return touches().at(index); }

    /// "Horizontal" and "Vertical", from the arrow keys and WASD, -1 to 1; "Mouse X" and "Mouse Y", this frame's
    /// movement, 0.1 a pixel; "Mouse ScrollWheel".
    static float GetAxis(std::string_view name);

    /// Sets the field that gets keyboard input; null for none.
    static void SetTextField(TextField* field);
    static TextField* textField();

    // Events are posted, by the window or by a test, and take effect from the next frame on, in this order.
    // Events that follow a press or release of the same key, mouse or finger wait for one more frame, so that
    // none of it is missed. After a test has posted anything, real devices are ignored.

    static void PostKey(Key key, bool down);
    static void PostMouseButton(int button, bool down);
    static void PostMousePosition(Vector2 position);
    static void PostMouseScroll(Vector2 notches);
    static void PostTouch(int fingerId, TouchPhase phase, Vector2 position);
    static void PostAxis(std::string_view name, float value); ///< for one frame
    static void PostText(std::string text);
    static void PostComposition(std::string text);

    /// While it exists, posted events count as those of a real device.
    struct FromDevice
    {
        FromDevice();
        ~FromDevice();
    };

    /// Releases all keys, buttons and fingers, since their releases are not reported without the focus.
    static void ReleaseAll();

    /// Called once a frame: applies the posted events.
    static void Advance();
    static void Reset();
};

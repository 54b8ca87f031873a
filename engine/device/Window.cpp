#include "engine/device/Window.h"

#include "engine/device/Application.h"
#include "engine/device/Drawing.h"
#include "engine/device/Input.h"
#include "engine/device/NativeWindow.h"
#include "engine/device/Screen.h"
#include "engine/device/TextField.h"

#include <SDL.h>

static_assert(int(Key::Escape) == SDLK_ESCAPE && int(Key::Z) == SDLK_z && int(Key::Delete) == SDLK_DELETE &&
              int(Key::Pause) == SDLK_PAUSE && int(Key::Up) == SDLK_UP &&
              int(Key::Menu) == SDLK_APPLICATION && int(Key::KeypadPeriod) == SDLK_KP_PERIOD &&
              int(Key::RightSystem) == SDLK_RGUI);

constinit Drawing Drawing::layer;

namespace
{
SDL_Window* s_window = nullptr;
bool s_isMinimized = false;
std::string s_clipboard;
std::vector<SDL_FingerID> s_fingers; ///< by the number that the game knows them under; c_free after their end
constexpr SDL_FingerID c_free = -1;

/// From the window's pixels, counted from the top, to the screen's.
Vector2 ToScreen(float x, float y)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(s_window, &width, &height);
    Vector2 window(std::max(width, 1), std::max(height, 1));
    return Vector2(x, window.y - 1 - y) * Screen::size() / window;
}

/// Tells the system which field is typed into and where its caret is: the input method opens its list there.
void FollowTextField()
{
    static const TextField* s_field = nullptr;
    static Rect s_caret;
    const TextField* field = Input::textField();
    if (field != s_field && SDL_IsTextInputActive())
        SDL_StopTextInput(); // an unfinished word does not move to the next field
    s_field = field;
    if (!field)
        return;
    if (!SDL_IsTextInputActive())
    {
        SDL_StartTextInput();
        s_caret = {};
    }
    const Rect caret = field->caretOnScreen();
    if (caret == s_caret || caret.height <= 0)
        return;
    s_caret = caret;
    int width = 0, height = 0;
    SDL_GetWindowSize(s_window, &width, &height);
    const Vector2 scale = Vector2(width, height) / Screen::size();
    const SDL_Rect place{static_cast<int>(caret.x * scale.x),
                         height - static_cast<int>((caret.y + caret.height) * scale.y),
                         static_cast<int>(std::ceil(caret.width * scale.x)),
                         static_cast<int>(std::ceil(caret.height * scale.y))};
    SDL_SetTextInputRect(&place);
}

/// -1 for one that went down before the window had the focus.
int FingerNumber(SDL_FingerID finger, TouchPhase phase)
{
    auto place = std::find(s_fingers.begin(), s_fingers.end(), finger);
    if (place == s_fingers.end() && phase != TouchPhase::Began)
        return -1;
    if (place == s_fingers.end())
        place = std::find(s_fingers.begin(), s_fingers.end(), c_free);
    if (place == s_fingers.end())
        place = s_fingers.insert(place, finger);
    *place = finger;
    return static_cast<int>(place - s_fingers.begin());
}

void HandleFinger(const SDL_TouchFingerEvent& event, TouchPhase phase)
{
    const int number = FingerNumber(event.fingerId, phase);
    if (number < 0)
        return;
    Input::PostTouch(number, phase, Vector2(event.x, 1 - event.y) * Screen::size());
    if (phase == TouchPhase::Ended)
        s_fingers[number] = c_free;
}

void HandleButton(const SDL_MouseButtonEvent& event)
{
    Input::PostMousePosition(ToScreen(event.x, event.y));
    bool down = event.state == SDL_PRESSED;
    if (event.button == SDL_BUTTON_LEFT)
        Input::PostMouseButton(0, down);
    else if (event.button == SDL_BUTTON_RIGHT)
        Input::PostMouseButton(1, down);
    else if (event.button == SDL_BUTTON_MIDDLE)
        Input::PostMouseButton(2, down);
}

void HandleWindow(const SDL_WindowEvent& event)
{
    switch (event.event)
    {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        return Application::SetFocused(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
        s_fingers.clear(); // nobody tells of their end
        return Application::SetFocused(false);
    case SDL_WINDOWEVENT_MINIMIZED:
        s_isMinimized = true;
        s_fingers.clear();
        return Application::SetPaused(true);
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
        s_isMinimized = false;
        return Application::SetPaused(false);
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        if (!Screen::fullScreen())
            Screen::SetActual(event.data1, event.data2);
    }
}

void HandleEvent(const SDL_Event& event)
{
    switch (event.type)
    {
    case SDL_QUIT:
        return Application::Quit();
    case SDL_APP_LOWMEMORY:
        return Application::ReportLowMemory();
    case SDL_WINDOWEVENT:
        return HandleWindow(event.window);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
    {
        SDL_Keycode key = event.key.keysym.sym;
        return Input::PostKey(key == SDLK_AC_BACK ? Key::Escape : Key(key), event.type == SDL_KEYDOWN);
    }
    case SDL_TEXTINPUT:
        return Input::PostText(event.text.text);
    case SDL_TEXTEDITING:
        return Input::PostComposition(event.edit.text);
    case SDL_MOUSEMOTION:
        return Input::PostMousePosition(ToScreen(event.motion.x, event.motion.y));
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        return HandleButton(event.button);
    case SDL_MOUSEWHEEL:
        return Input::PostMouseScroll({event.wheel.preciseX, event.wheel.preciseY});
    case SDL_FINGERDOWN:
        return HandleFinger(event.tfinger, TouchPhase::Began);
    case SDL_FINGERMOTION:
        return HandleFinger(event.tfinger, TouchPhase::Moved);
    case SDL_FINGERUP:
        return HandleFinger(event.tfinger, TouchPhase::Ended);
    }
}
} // namespace

Result<void> Window::Open(const std::string& title)
{
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // the program has its own
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // `Input` lets the first finger move the mouse
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return Failure{std::string("There is no display: ") + SDL_GetError()};
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !SDL_GetHint(SDL_HINT_VIDEODRIVER))
    {
        SDL_QuitSubSystem(SDL_INIT_VIDEO); // taken for want of a better one, and the player would see nothing
        return Failure{"There is no display"};
    }

    std::uint32_t flags = SDL_WINDOW_RESIZABLE;
    if (Drawing::layer.open)
    {
        flags |= SDL_WINDOW_OPENGL;
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    }
    s_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                Screen::width(), Screen::height(), flags);
    if (!s_window)
    {
        Failure failure{std::string("The window does not open: ") + SDL_GetError()};
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return failure;
    }
    SDL_StopTextInput();
    return {};
}

void Window::Close()
{
    if (!s_window)
        return;
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    s_fingers.clear();
    s_isMinimized = false;
}

bool Window::isOpen()
{
    return s_window;
}
bool Window::isHidden()
{
    return s_isMinimized;
}
SDL_Window* Window::handle()
{
    return s_window;
}
std::uintptr_t Window::nativeHandle()
{
    return NativeWindowHandle(s_window);
}

void Window::Poll()
{
    if (!s_window)
        return;
    FollowTextField();
    Input::FromDevice real;
    SDL_Event event;
    while (SDL_PollEvent(&event))
        HandleEvent(event);
}

void Window::Resize(int width, int height, bool fullScreen)
{
    if (!s_window)
        return;
    // The desktop keeps its own resolution, and the picture is stretched to it.
    SDL_SetWindowFullscreen(s_window, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!fullScreen)
        SDL_SetWindowSize(s_window, width, height);
}

std::string Window::clipboard()
{
    if (!s_window)
        return s_clipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Window::SetClipboard(std::string text)
{
    if (s_window)
        SDL_SetClipboardText(text.c_str());
    s_clipboard = std::move(text);
}

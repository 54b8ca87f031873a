/*
 * Opens a real SDL window on SDL's offscreen driver and pushes SDL events into its queue, as the
 * system would. A Step lets the window take the events and turn them into the engine's own terms,
 * which the tests read from Input, Screen and Application. Some tests go the other way and check
 * that a focused text field or a new resolution reaches SDL.
 */
#include "engine/device/Window.h"

#include "engine/device/Application.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/device/TextField.h"
#include "tests/support/Fixture.h"

#include <SDL.h>

using testing::ElementsAre;

namespace
{
/// A real window, on a display that nobody sees.
class WindowTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        // SDL chooses its video driver when video starts, so the hint has to come before the
        // window is opened. If opening fails, the assertion keeps the test body from running.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        Result<void> opened = Window::Open("test");
        ASSERT_TRUE(opened) << opened.error();
        Steps(2);
    }
    void TearDown() override
    {
        Window::Close();
        FrameTest::TearDown();
    }

    // The two numbers are the width and height for a change of size; the other events used here
    // leave them at 0. SDL copies the event into its queue, so a local one will do.
    static void PushWindowEvent(int event, int a = 0, int b = 0)
    {
        SDL_Event pushed{.window = {.type = SDL_WINDOWEVENT, .event = Uint8(event), .data1 = a, .data2 = b}};
        SDL_PushEvent(&pushed);
    }
};
} // namespace

TEST_F(WindowTest, PointsCountFromTheLowerLeft)
{
    // SDL counts y downwards from the top, the engine upwards from the bottom. In a window 720
    // pixels high the top row, 0, becomes 719. The right button becomes number 1.
    SDL_Event down{
        .button = {
            .type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT, .state = SDL_PRESSED, .x = 10, .y = 0}};
    SDL_PushEvent(&down);
    Step();
    EXPECT_EQ(Input::mousePosition(), Vector2(10, 719));
    EXPECT_TRUE(Input::GetMouseButtonDown(1));

    // SDL gives finger positions as fractions of the window: half of 1280 is 640, and a quarter
    // from the top of 720 is 540 from the bottom. The long identifier is replaced by a small
    // number, starting at 0.
    SDL_Event finger{.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 123456789012, .x = 0.5f, .y = 0.25f}};
    SDL_PushEvent(&finger);
    Step();
    ASSERT_EQ(Input::touchCount(), 1);
    EXPECT_EQ(Input::touches()[0].position, Vector2(640, 540));
    EXPECT_EQ(Input::touches()[0].fingerId, 0);
}

TEST_F(WindowTest, KeysAndTheBackKey)
{
    // The back key of an Android phone arrives as Escape, so the game needs to handle one key for
    // both.
    for (SDL_Keycode key : {SDLK_AC_BACK, SDLK_LCTRL})
    {
        SDL_Event down{.key = {.type = SDL_KEYDOWN, .state = SDL_PRESSED, .keysym = {.sym = key}}};
        SDL_PushEvent(&down);
    }
    Step();
    EXPECT_TRUE(Input::GetKeyDown(Key::Escape));
    EXPECT_TRUE(Input::GetKeyDown(Key::LeftControl));
}

TEST_F(WindowTest, TypingLastsAsLongAsAFieldHasTheFocus)
{
    struct Field : TextField
    {
        std::string heard;
        void OnTyped(std::string_view text) override { heard += text; }
        void OnComposition(std::string_view text) override { heard += "(" + std::string(text) + ")"; }
        void OnKey(Key) override {}
        Rect caretOnScreen() const override { return {100, 200, 2, 20}; }
    } field;
    EXPECT_FALSE(SDL_IsTextInputActive());
    Input::SetTextField(&field);
    Step();
    EXPECT_TRUE(SDL_IsTextInputActive());
    // Unfinished text goes to OnComposition and finished text to OnTyped, in the order of the
    // events.
    SDL_Event unfinished{.edit = {.type = SDL_TEXTEDITING, .text = "di"}};
    SDL_Event typed{.text = {.type = SDL_TEXTINPUT, .text = "地"}};
    SDL_PushEvent(&unfinished);
    SDL_PushEvent(&typed);
    Step();
    EXPECT_EQ(field.heard, "(di)地");
    Input::SetTextField(nullptr);
    Step();
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_F(WindowTest, TellsOfItsSizeAndItsState)
{
    Screen::SetResolution(800, 600, false);
    Steps(2);
    int width = 0, height = 0;
    SDL_GetWindowSize(Window::handle(), &width, &height);
    EXPECT_EQ(Vector2(width, height), Vector2(800, 600));
    // This event tells of a new size without resizing the window, so Screen is shown to follow the
    // numbers in the event. Minimizing then pauses the application, and the lost focus is noted
    // separately.
    PushWindowEvent(SDL_WINDOWEVENT_SIZE_CHANGED, 1000, 500);
    PushWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
    Step();
    EXPECT_EQ(Screen::size(), Vector2(1000, 500));
    EXPECT_TRUE(Application::paused());
    EXPECT_FALSE(Application::focused());

    SDL_Event close{.quit = {.type = SDL_QUIT}};
    SDL_PushEvent(&close);
    Step();
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(WindowTest, OneAddressASecondOpens)
{
    // Copied, because the pointer from getenv may not outlive the change of the variable below.
    const std::string path = getenv("PATH");
    setenv("PATH", "/none", 1); // no browser comes up
    // The same address twice in a row opens once. After 1.1 seconds it may open again, so the
    // count is 1 in the first round and 2 in the second, not 2 and 4.
    for (const std::size_t opened : {1, 2})
    {
        Application::OpenAddress("https://127.0.0.1/");
        Application::OpenAddress("https://127.0.0.1/");
        EXPECT_EQ(Application::openedAddresses().size(), opened);
        Step(1.1);
    }
    setenv("PATH", path.c_str(), 1);
}

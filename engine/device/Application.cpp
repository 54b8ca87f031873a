#include "engine/device/Application.h"

#include "engine/device/Input.h"
#include "engine/device/Window.h"
#include "engine/io/Files.h"
#include "engine/io/Preferences.h"
#include "engine/io/Threads.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/objects/StepLists.h"

#include <charconv>

#include <SDL_error.h>
#include <SDL_misc.h>
#include <sys/resource.h>

REGISTER(Application)
{
    c.Property<&Application::paused>("paused");
    c.Property<&Application::focused>("focused");
    c.Static<&Application::onLowMemory>("onLowMemory");
    c.Operation<&Application::Quit>("Quit", {std::int64_t(0)});
    c.Operation<&Application::AddQuitFilter>("AddQuitFilter");
    c.Operation<&Application::RemoveQuitFilter>("RemoveQuitFilter");
    c.Operation<&Application::OpenAddress>("OpenAddress");
    c.Static<&Application::developerConsole>("developerConsole");
    c.Property<&Application::persistentDataPath>("persistentDataPath");
}

Action<> Application::onLowMemory;

namespace
{
enum class Ending : std::uint8_t
{
    None,
    Asked,
    Certain
};

struct State
{
    bool paused = false;
    bool focused = true;
    Ending ending = Ending::None;
    bool ended = false;
    int exitCode = 0;
    int requests = 0;
    int refusals = 0;
    std::vector<Callback<bool>> quitFilters;
    std::vector<std::string> openedAddresses;
    double nextAddress = 0; ///< real time from which another one may open
};
State s_state;

void SavePreferences()
{
    if (Result<void> saved = Preferences::Save(); !saved)
        Log::Error("The preferences are not saved: " + saved.error());
}

/// Tells only of changes: one at the start would count as an absence.
void Change(bool State::*what, bool value, void (*tell)(bool))
{
    MainThread::Post(
        [=]
        {
            if (std::exchange(s_state.*what, value) != value)
                tell(value);
        });
}

bool AreEqual(Callback<bool> filter, const Callback<bool>& other)
{
    filter.Remove(other);
    return filter.empty();
}

void ForgetGoneFilters()
{
    std::erase_if(s_state.quitFilters, [](const Callback<bool>& filter) { return filter.empty(); });
}

bool MayQuit()
{
    StepLists::TellQuit();
    // A filter may add or remove others.
    for (const Callback<bool>& filter : std::vector(s_state.quitFilters))
    {
        bool allowed = true; // a filter that fails must not hold the player
        Log::Guard([&] { allowed = filter.empty() || filter(); });
        if (!allowed)
            return false;
    }
    return true;
}
} // namespace

void Application::SetPaused(bool paused)
{
    if (paused)
        Input::ReleaseAll();
    Change(&State::paused, paused,
           [](bool value)
           {
               if (value)
                   SavePreferences(); // the system may end a paused program without a word
               StepLists::TellPause(value);
           });
}

void Application::SetFocused(bool focused)
{
    if (!focused)
        Input::ReleaseAll();
    Change(&State::focused, focused, [](bool value) { StepLists::TellFocus(value); });
}

bool Application::paused()
{
    return s_state.paused;
}
bool Application::focused()
{
    return s_state.focused;
}

void Application::ReportLowMemory()
{
    MainThread::Post([] { onLowMemory.Raise(); });
}

void Application::Quit(int exitCode)
{
    ++s_state.requests;
    if (s_state.ending == Ending::Certain)
        return;
    s_state.ending = Ending::Asked;
    s_state.exitCode = exitCode;
}

void Application::End(int exitCode)
{
    s_state.ending = Ending::Certain;
    s_state.exitCode = exitCode;
}

void Application::AddQuitFilter(Callback<bool> filter)
{
    auto isSame = [&](const Callback<bool>& known) { return AreEqual(known, filter); };
    ForgetGoneFilters();
    if (filter && std::none_of(s_state.quitFilters.begin(), s_state.quitFilters.end(), isSame))
        s_state.quitFilters.push_back(std::move(filter));
}

void Application::RemoveQuitFilter(const Callback<bool>& filter)
{
    std::erase_if(s_state.quitFilters, [&](const Callback<bool>& known) { return AreEqual(known, filter); });
}

int Application::quitRequests()
{
    return s_state.requests;
}
int Application::quitRefusals()
{
    return s_state.refusals;
}
bool Application::hasEnded()
{
    return s_state.ended;
}
int Application::exitCode()
{
    return s_state.exitCode;
}

namespace
{
std::string Lower(std::string text)
{
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

/// With "%2F" and the like as the characters that they stand for.
std::string Decoded(std::string_view text)
{
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        unsigned char byte = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2)
            i += 2;
        else
            byte = static_cast<unsigned char>(text[i]);
        decoded += static_cast<char>(byte);
    }
    return decoded;
}

/// Scripts can write files, and some files are programs to the system: of what lies on this machine only folders open.
bool IsFolder(std::string_view place)
{
    // One slash or three; between two and the next there would be another machine's name.
    if (place.starts_with("///"))
        place.remove_prefix(2);
    if (!place.starts_with('/') || place.starts_with("//") || place.find_first_of("?#") != place.npos)
        return false;
    return Files::FolderExists(Decoded(place)) && !Files::Exists(std::string(place));
}

/// Mail programs would add any of the player's files.
bool HasAttachment(std::string_view mail)
{
    for (std::size_t mark; (mark = mail.find_first_of("?&;")) != mail.npos;)
    {
        mail.remove_prefix(mark + 1);
        if (Lower(Decoded(mail)).starts_with("attach"))
            return true;
    }
    return false;
}

bool CanBeOpened(const std::string& address)
{
    const std::size_t colon = address.find(':');
    const std::string scheme = Lower(address.substr(0, colon));
    // Else it is a path, or an option to the program that opens it.
    if (colon == std::string::npos || !std::isalpha(static_cast<unsigned char>(address[0])) ||
        scheme.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789+.-") != std::string::npos)
        return false;
    const std::string_view rest = std::string_view(address).substr(colon + 1);
    if (scheme == "file")
        return IsFolder(rest);
    if (scheme == "mailto")
        return !HasAttachment(rest);
    return scheme != "smb" && scheme != "ssh"; // they log in elsewhere with the player's own name
}
} // namespace

const std::string& Application::persistentDataPath()
{
    return Files::roots().persistentData;
}

void Application::OpenAddress(const std::string& address)
{
    if (!CanBeOpened(address))
        throw std::invalid_argument("Not an address: \"" + address + "\"");
    // A script that goes on and on would start hundreds of programs, and who taps a button twice wants one.
    if (Window::isOpen() && Clock::realTime() < s_state.nextAddress)
        return Log::Warning("\"" + address + "\" does not open: another address has just done so");
    s_state.nextAddress = Clock::realTime() + 1;
    s_state.openedAddresses.push_back(address);
    if (!Window::isOpen())
        return;
    // Other programs inherit the memory limit, which browsers do not bear.
    rlimit own{};
    getrlimit(RLIMIT_DATA, &own);
    const rlimit none{own.rlim_max, own.rlim_max};
    setrlimit(RLIMIT_DATA, &none);
    if (SDL_OpenURL(address.c_str()) != 0)
        Log::Warning("\"" + address + "\" does not open: " + SDL_GetError());
    setrlimit(RLIMIT_DATA, &own);
}
const std::vector<std::string>& Application::openedAddresses()
{
    return s_state.openedAddresses;
}

void Application::Finish()
{
    // A filter may refuse and ask anew, once it has told the player; that is for the next frame.
    Ending ending = std::exchange(s_state.ending, Ending::None);
    if (ending == Ending::None)
        return;
    if (ending == Ending::Asked && !MayQuit() && s_state.ending != Ending::Certain)
    {
        ++s_state.refusals;
        return;
    }
    Scenes::CloseAll();
    SavePreferences();
    s_state.ended = true;
}

void Application::Reset()
{
    s_state = {};
    onLowMemory.Clear();
    developerConsole = false;
}

#include "app/Program.h"

#include "client/core/AssetDefine.h"
#include "client/core/TrustedFiles.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/platform/SimulatedSdk.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Drawing.h"
#include "engine/device/Screen.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/device/Window.h"
#include "engine/io/Files.h"
#include "engine/io/LocalRead.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Preferences.h"
#include "engine/io/Threads.h"
#include "engine/io/WebThread.h"
#include "engine/io/WebTransfer.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/MemoryLimit.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"

#include <csignal>
#include <thread>

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>
#include <sys/file.h>

namespace
{
constexpr const char* c_scenesFile = "scenes.bundle"; ///< the package's own; the game starts in the first one
constexpr const char* c_startScript = "main.lua";     ///< for development: runs before that scene is loaded

constexpr const char* c_preferences = "preferences.json"; ///< in the storage folder, like the next
constexpr const char* c_lock = "lock";

constexpr const char* c_fonts = "/usr/share/fonts"; ///< of the system
constexpr int c_errorCode = 3;                      ///< of a strict run that met an error

constexpr double c_savePause = 5; ///< seconds between two files of preferences
constexpr double c_firstDelta = 1.0 / 60;
constexpr int c_hiddenRate = 30; ///< frames a second of a minimised window that would else know no limit
constexpr double c_longestDelta = 1.0 / 3; ///< of a window: what it shows must not jump after a long halt

volatile std::sig_atomic_t s_stopped = 0;

void StopOnSignals()
{
    struct sigaction action = {};
    action.sa_handler = [](int) { s_stopped = 1; };
    action.sa_flags = static_cast<int>(SA_RESETHAND); // the second one ends a program that hangs
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}

std::string TakeFolder(char* path)
{
    std::string folder = path ? path : "./";
    SDL_free(path);
    folder.pop_back(); // its slash
    return folder;
}
} // namespace

Program::Program(Options options, std::string name)
    : m_options(std::move(options))
    , m_name(std::move(name))
    , m_snapshots(m_options.pictures)
{
    lua::MemoryLimit::Set();
    StopOnSignals();
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is an error, as on a full disk
    Threads::SetErrorHandler([](std::string_view message) { Log::Write(Log::Level::Exception, message); });
}

Program::~Program()
{
    Log::onLine.Remove(m_errorListener);
    Frame::Reset();
    Threads::Finish();
    MainThread::DropPosted();
    LuaState::Close();
    if (m_isDrawing)
        Drawing::layer.close();
    Window::Close();
}

int Program::Run()
{
    PrepareFolders();
    PrepareDevice();
    if (m_options.strict)
        EndAtErrors();
    LuaState::Open();
    StartFirstScene();

    int frames = 0;
    m_nextFrame = std::chrono::steady_clock::now();
    while (!Application::hasEnded() && !s_stopped)
    {
        Drawing::layer.isSeen = !m_options.headless || m_snapshots.AwaitsFrame();
        Frame::Run(NextDelta());
        ShowPhoneAlert();
        LuaState::Tick();
        m_loopGuard.Restart();
        SavePreferences();
        m_snapshots.OnFrameDone();
        if (++frames == m_options.frames)
            break;
        WaitForNextFrame();
    }
    bool complete = m_snapshots.Finish();
    if (!Application::hasEnded())
    {
        Application::End();
        Application::Finish();
    }
    return complete ? Application::exitCode() : std::max(Application::exitCode(), 1);
}

bool Program::startsAgain() const
{
    return m_phone && m_phone->startsAgain && !s_stopped;
}

std::string Program::ContentFile(const char* name) const
{
    return m_options.content + "/" + name;
}

void Program::PrepareFolders()
{
    if (m_options.content.empty())
        m_options.content = TakeFolder(SDL_GetBasePath()) + "/content";
    if (!Files::FolderExists(m_options.content))
        throw UsageError("there is no content folder " + m_options.content);
    if (!Files::Exists(ContentFile(c_startScript)) && !Files::Exists(ContentFile(c_scenesFile)))
        throw UsageError("nothing to start in " + m_options.content + ": no " + c_scenesFile);
    if (m_options.storage.empty())
        m_options.storage = TakeFolder(SDL_GetPrefPath("", "virad"));

    // A phone reads its package by address, which needs whole paths.
    for (std::string* folder : {&m_options.content, &m_options.storage})
        *folder = std::filesystem::absolute(*folder).lexically_normal();

    const std::string& storage = m_options.storage;
    Files::Roots roots{.programData = storage + "/program",
                       .package = m_options.content,
                       .persistentData = storage + "/data",
                       .privateFolder = storage + "/private",
                       .album = storage + "/album"};
    // Else a script could put a file in its place.
    const std::string downloads = roots.persistentData + AssetManagement::AssetDefine::AssetBundleFolder;
    for (const std::string& folder :
         {roots.programData, roots.persistentData, roots.privateFolder, roots.album, downloads})
        if (Result<void> made = Files::CreateFolders(folder); !made)
            throw UsageError("the storage folder cannot be used: " + made.error());
    LockStorage();
    Files::SetRoots(roots);
    std::vector<std::string> others = {c_fonts, downloads};
    for (const Options::Picture& picture : m_options.pictures)
        others.push_back(picture.file);
    std::vector<Files::Protection> protections = TrustedFiles();
    protections.push_back({storage, c_preferences + std::string("?(.~*)")});
    protections.push_back({storage, c_lock});
    protections.push_back({storage, "*", Files::Access::Write});
    protections.push_back({c_fonts, "*"});
    Files::KeepToRoots(std::move(others), std::move(protections));
    if (Result<void> opened = Preferences::Open(storage + '/' + c_preferences); !opened)
        Log::Error(opened.error()); // the player starts with new ones
    if (!m_options.authority.empty())
        if (Result<void> trusted = WebTransfer::SetCertificateAuthority(m_options.authority); !trusted)
            throw UsageError("--ca: " + trusted.error());
}

/// Two games that bring the same files up to date would take them from each other.
void Program::LockStorage()
{
    const std::string path = m_options.storage + '/' + c_lock;
    m_lock.reset(std::fopen(path.c_str(), "we"));
    if (m_lock && flock(fileno(m_lock.get()), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw UsageError("the game is running already with the storage folder " + m_options.storage +
                         "; another one needs a --storage of its own");
}

void Program::PrepareDevice()
{
    m_startTicks = Clock::utcTicks();
    if (m_options.step > 0)
        SetClocks(0);

    Device::commandLine = {m_name};
    Device::commandLine.insert(Device::commandLine.end(), m_options.gameArguments.begin(),
                               m_options.gameArguments.end());
    if (m_options.phone)
    {
        Device::facts.platform = Platform::Android;
        m_phone = std::make_unique<SimulatedPhone>();
        m_sdk = std::make_unique<SimulatedSdk>(*m_phone);
        m_sdk->photo = ContentFile("start_1.jpg"); // the only one in the album
        m_sdk->hums = true;
        if (!m_options.account.empty())
            m_sdk->SetAccount(m_options.account);
    }

    LocalRead::SetDeterministic(m_options.headless || m_options.step > 0);
    Screen::SetResolution(m_options.width, m_options.height, false);
    Screen::Advance();
    if (!m_options.headless)
        if (Result<void> opened = Window::Open("virad"); !opened)
            throw std::runtime_error(opened.error() + "; --headless needs none");
    // Without a window nobody sees the frames but those who ask for pictures.
    if (!Drawing::layer.open || (m_options.headless && m_options.pictures.empty()))
        return;
    OrThrow(Drawing::layer.open(Window::handle()));
    m_isDrawing = true;
}

void Program::StartFirstScene()
{
    if (std::string script = ContentFile(c_startScript); Files::Exists(script))
        LuaState::Run(OrThrow(Files::ReadText(script)), "@" + script);
    std::string scenes = ContentFile(c_scenesFile);
    if (!Files::Exists(scenes))
        return;
    m_scenes = OrThrow(Bundle::Open(scenes));
    if (m_scenes->scenePaths().empty())
        throw std::runtime_error("there is no scene in " + scenes);
    Scenes::Load(m_scenes->scenePaths().front())->onDone = [](SceneOperation* load)
    {
        if (load->scene())
            return;
        Log::Error("The first scene does not load: " + load->error());
        Application::End(1);
    };
}

/// Nobody may be there to see that a script has failed, and that what it was to do never comes.
void Program::EndAtErrors()
{
    m_errorListener = [](const std::string&, const std::string&, Log::Level level)
    {
        if (level < Log::Level::Error || Application::exitCode() == c_errorCode)
            return;
        Log::Info("The run is strict: this error ends it");
        Application::End(c_errorCode);
    };
    Log::onLine.Add(m_errorListener);
}

/// What the simulated phone asks stands in the game's own box.
void Program::ShowPhoneAlert()
{
    using Button = DefaultAlertGUI::ButtonOpt;
    if (!m_phone || m_phone->alerts.empty() || DefaultAlertGUI::IsOpen())
        return;
    const SimulatedPhone::Alert& alert = m_phone->alerts.back();
    DefaultAlertGUI* box =
        DefaultAlertGUI::Open(alert.title, alert.message, alert.positive, alert.negative,
                              alert.negative.empty() ? Button::Sure : Button::Sure | Button::Cancel);
    // The game may ask more meanwhile; that waits its turn.
    box->onClick = [this, box, yes = alert.positive, no = alert.negative,
                    place = m_phone->alerts.size() - 1](std::int32_t button)
    {
        box->onClick = nullptr;
        m_phone->Press(Button(button) == Button::Sure ? yes : no, place);
    };
}

/// Every few seconds: a program may end without a word.
void Program::SavePreferences()
{
    if (Clock::realTime() < m_nextSave)
        return;
    m_nextSave = Clock::realTime() + c_savePause;
    if (const Result<void> saved = Preferences::Save(); !saved)
        Log::Warning("The preferences are not saved: " + saved.error());
}

void Program::SetClocks(double seconds)
{
    Clock::SetRealTime(seconds);
    Clock::SetUtcTicks(m_startTicks + std::llround(seconds * 1e7));
}

double Program::NextDelta()
{
    if (m_options.step > 0)
    {
        SetClocks(static_cast<double>(Clock::frameCount() + 1) * m_options.step);
        return m_options.step;
    }
    double now = Clock::realTime();
    double delta = m_lastStart < 0 ? c_firstDelta : now - m_lastStart;
    m_lastStart = now;
    return Window::isOpen() ? std::min(delta, c_longestDelta) : delta;
}

void Program::WaitForNextFrame()
{
    auto now = std::chrono::steady_clock::now();
    // Steps must not outrun the web: what waits for an answer would give up within a moment of real time.
    if (m_options.step > 0 && WebThread::IsBusy())
        std::this_thread::sleep_for(std::chrono::duration<double>(m_options.step));
    bool screenWaits =
        Window::isOpen() && !Window::isHidden() && m_isDrawing && Screen::settings.verticalSync > 0;
    int rate = Clock::targetFrameRate();
    if (Window::isHidden() && rate <= 0)
        rate = c_hiddenRate;
    if (m_options.step > 0 || screenWaits || rate <= 0)
    {
        m_nextFrame = now;
        return;
    }
    // A late frame is not made up for.
    m_nextFrame = std::max(m_nextFrame + std::chrono::nanoseconds(1'000'000'000 / rate), now);
    std::this_thread::sleep_until(m_nextFrame);
}

/*
 * Calls the functions of the 360 platform's DLL by name and turns their results into bools,
 * numbers and strings. IsDone serves the calls that succeed or fail, and ReadText fetches a text
 * in two calls. GameEngine_GetInterface_f gives the engine's pointer as a 64-bit number, which the
 * later calls take back and turn into a pointer, so starting the engine and getting its interface
 * come first.
 */
#include "client/platform/GameEngine360.h"

#include "engine/device/SharedLibrary.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

REGISTER(GameEngine360)
{
#define OPERATION(name) c.Operation<&GameEngine360::name>(#name)
    OPERATION(GameEngine_Init_f);
    OPERATION(GameEngine_GetInterface_f);
    OPERATION(GameEngine_Release_f);
    OPERATION(IGetGameParam_f);
    OPERATION(IGetGameParamByKey_f);
    OPERATION(BShowIapPayWnd_f);
    OPERATION(BShowMiniPayWnd_f);
    OPERATION(BSetPayWndSize_f);
#undef OPERATION
}

namespace
{
State<SharedLibrary> s_library("./360GameEngine.dll"); // where the platform starts the game

void* Pointer(std::int64_t handle)
{
    // Undoes the cast in GameEngine_GetInterface_f. Cj360::Init passes 0 as its window, which
    // arrives as a null pointer.
    return reinterpret_cast<void*>(handle);
}

template <class... A>
bool IsDone(const char* function, A... arguments)
{
    // The 0 given as the default result reads as failure. The compiler cannot check the arguments
    // against the library, so their number, order and types must match its function.
    return s_library.Call<std::int32_t>(0, function, arguments...) != 0;
}

/// The library first tells how long the text is, without the zero that it puts behind it.
template <class... A>
std::string ReadText(const char* function, A... arguments)
{
    constexpr std::int32_t c_longest = 1 << 20;
    char none = 0;
    // Asks with a capacity of 0; the single byte only provides a valid address.
    auto size = s_library.Call<std::int32_t>(0, function, arguments..., &none, std::int32_t(0));
    // Also stops on a length above 1048576, which keeps a senseless answer from causing a huge
    // allocation.
    if (size <= 0 || size > c_longest)
        return {};
    // One more byte for the zero: a length of 5 gives a buffer of 6, and 6 is the capacity passed
    // on.
    std::string text(static_cast<std::size_t>(size) + 1, '\0');
    s_library.Call<std::int32_t>(0, function, arguments..., text.data(), size + 1);
    // Guarantees an end within the buffer for the conversion below, which cuts the text at its
    // first zero.
    text.back() = '\0';
    return text.c_str();
}
} // namespace

bool GameEngine360::GameEngine_Init_f(const std::string& gameKey, std::int32_t gameType, std::int64_t window)
{
    return IsDone("GameEngine_Init_f", gameKey.c_str(), gameType, Pointer(window));
}

std::int64_t GameEngine360::GameEngine_GetInterface_f()
{
    // A null interface becomes 0, which Cj360 takes as no engine.
    return reinterpret_cast<std::int64_t>(s_library.Call<void*>(nullptr, "GameEngine_GetInterface_f"));
}

bool GameEngine360::GameEngine_Release_f(std::int64_t engine)
{
    // Copies of the number, such as GameSdkData::cj360NativeObject, keep their value after this.
    return IsDone("GameEngine_Release_f", Pointer(engine));
}

std::string GameEngine360::IGetGameParam_f(std::int64_t engine)
{
    return ReadText("IGetGameParam_f", Pointer(engine));
}

std::string GameEngine360::IGetGameParamByKey_f(std::int64_t engine, const std::string& key)
{
    return ReadText("IGetGameParamByKey_f", Pointer(engine), key.c_str());
}

bool GameEngine360::BShowIapPayWnd_f(std::int64_t engine, const std::string& userId,
                                     const std::string& serverKey, const std::string& amount)
{
    return IsDone("BShowIapPayWnd_f", Pointer(engine), userId.c_str(), serverKey.c_str(), amount.c_str());
}

bool GameEngine360::BShowMiniPayWnd_f(std::int64_t engine, const std::string& userId,
                                      const std::string& serverKey, const std::string& amount,
                                      const std::string& rid, const std::string& pid,
                                      const std::string& extscp, const std::string& payKey)
{
    return IsDone("BShowMiniPayWnd_f", Pointer(engine), userId.c_str(), serverKey.c_str(), amount.c_str(),
                  rid.c_str(), pid.c_str(), extscp.c_str(), payKey.c_str());
}

bool GameEngine360::BSetPayWndSize_f(std::int64_t engine, std::int32_t width, std::int32_t height)
{
    return IsDone("BSetPayWndSize_f", Pointer(engine), width, height);
}

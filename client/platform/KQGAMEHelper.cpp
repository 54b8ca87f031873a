/*
 * Passes the game's calls on to the launcher's shared library, whose functions are looked up by
 * name. The calls go through Ask, which first checks that the library is loaded. Payments take one
 * step more: QzPay packs its arguments into a single text and hands that to KqPay.
 */
#include "client/platform/KQGAMEHelper.h"

#include "engine/device/SharedLibrary.h"
#include "engine/device/Window.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

#include <filesystem>

using namespace KQGAME;

REGISTER(KQGAME::KQGAMEHelper, Counted)
{
    c.Property<&KQGAMEHelper::Instance>("Instance");
    c.Operation<&KQGAMEHelper::KqcallbackGame>("KqcallbackGame");
    c.Operation<&KQGAMEHelper::KqUserAuthentic>("KqUserAuthentic");
    c.Operation<&KQGAMEHelper::KqPay>("KqPay");
    c.Operation<&KQGAMEHelper::KQIsparameter>("KQIsparameter");
    c.Operation<&KQGAMEHelper::QzPay>("QzPay");
}

REGISTER(KQGAME::Win32API)
{
    c.Operation<&Win32API::GetProcessWnd>("GetProcessWnd");
}

namespace
{
State<SharedLibrary> s_library("../dll/KqGameLauncher.dll"); // seen from where the launcher starts the game

// The library's path is relative, so the log gives the working directory with it.
bool LoadDll()
{
    if (s_library.isLoaded())
        return true;
    Log::Info(" Load SDK failed " + std::filesystem::current_path().string() + "/" + s_library.path());
    return false;
}

// Arguments reach the library just as they are passed here, so their types must match the
// function's own parameters: hence c_str() for texts and a pointer for the window.
template <class... A>
std::int32_t Ask(const char* function, A... arguments)
{
    return LoadDll() ? s_library.Call<std::int32_t>(-1, function, arguments...) : -1;
}
} // namespace

KQGAMEHelper* KQGAMEHelper::Instance()
{
    static const Ref<KQGAMEHelper> c_instance = New<KQGAMEHelper>();
    return c_instance;
}

std::int32_t KQGAMEHelper::KqcallbackGame()
{
    return Ask("KQ_Start");
}

std::int32_t KQGAMEHelper::KqUserAuthentic(std::int64_t window, const std::string& uid)
{
    return Ask("KQ_UserAuthentic", reinterpret_cast<void*>(window), uid.c_str());
}

std::int32_t KQGAMEHelper::KqPay(const std::string& payment)
{
    return Ask("KQ_Pay", payment.c_str());
}

std::int32_t KQGAMEHelper::KQIsparameter(std::int32_t num)
{
    Ask("KQ_Isparameter", num);
    return s_library.Find("KQ_Isparameter") ? 0 : -1;
}

void KQGAMEHelper::QzPay(const std::string& serverid, const std::string& uid, const std::string& productId,
                         std::int32_t money, const std::string& ext)
{
    // An integer division: 600 gives 6, and so does 650. A separator also follows the last field,
    // as in "s1|u1|p1|6|x|".
    const std::string payment = Format("{0}|{1}|{2}|{3}|{4}|", serverid, uid, productId, money / 100, ext);
    Log::Info(" 支付参数 " + payment);
    KqPay(payment);
}

std::int64_t Win32API::GetProcessWnd()
{
    return static_cast<std::int64_t>(Window::nativeHandle());
}

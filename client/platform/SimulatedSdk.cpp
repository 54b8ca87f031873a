/*
 * Answers on a simulated phone what the game asks of a channel's SDK, of the permission library
 * and of two plugins. The constructor registers the handlers; the SDK and the plugins answer with
 * messages to scene objects, while permission results go to the callback object that the game
 * passed. Handlers read the public fields at the time of the call, so a test can change login or
 * photo between two calls. Work posted to the main thread holds a weak pointer to m_self and ends
 * by itself once the SDK is gone.
 */
#include "client/platform/SimulatedSdk.h"

#include "client/core/XConfig.h"
#include "client/platform/AndroidPermission.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/HummingMicrophone.h"
#include "client/platform/TemperatureManager.h"
#include "client/platform/UploadPhoto.h"
#include "engine/device/Application.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/io/Threads.h"
#include "engine/objects/Messages.h"
#include "engine/objects/Scene.h"

#include <nlohmann/json.hpp>

namespace
{
using Self = SimulatedObject;
using Arguments = MobileArguments;

void Tell(const char* operation, const std::string& text)
{
    Messages::Send("SDKGameObject", operation, text);
}
} // namespace

SimulatedSdk::SimulatedSdk(SimulatedPhone& phone) : m_phone(phone)
{
    login = R"({"user_id": "player", "channel": "1", "xx_game_id": "1", "imei": "123456789012345",)"
            R"( "authorize_code": "permit", "ext_info": ""})";
    AddActivity(phone);
    AddPermissions(phone);
    AddPlugins(phone);
    StartWithTheGame();
}

void SimulatedSdk::SetAccount(const std::string& account)
{
    // login must hold a JSON object here: for "failed" parse throws, and login stays as it was.
    nlohmann::json fields = nlohmann::json::parse(login);
    fields["user_id"] = account;
    login = fields.dump();
}

void SimulatedSdk::AddActivity(SimulatedPhone& phone)
{
    SimulatedClass& activity = phone.Class(ChannelSdk::ClassName);
    auto on = [&](const char* name, auto answer)
    {
        activity.On(name,
                    [answer](Self&, Arguments) -> MobileValue
                    {
                        answer();
                        return {};
                    });
    };
    on("init", [this] { Tell("OnInitSdk", initResult); });
    on("login", [this] { Tell("OnLogin", login); });
    on("switchAccount", [] { Tell("OnLogout", "switchAccount"); });
    on("exit", [this] { AskWhetherToExit(); });
    on("ScreenAdaptation", [this] { Tell("OnScreenAdaptation", insets); });
    on("OpenTakePhotosGallery",
       [this]
       {
           if (!photo.empty())
               Tell("OnTakePhotosMessage", photo);
       });
    for (const char* name : {"showFloatView", "initUserInfo", "updateRoleInfo", "pay", "ingotConsumption",
                             "setScreenImage", "updateScreenImage", "OnSeaveImagePhoto"})
        on(name, [] {});
    activity.Returns("getGameChannelId", "1")
        .On("AndroidIsScreenAdapt", [this](Self&, Arguments) { return hasNotch; });
}

/// As channels do, in their own words.
void SimulatedSdk::AskWhetherToExit()
{
    constexpr const char* c_question = "确定要退出游戏吗？";
    // While the question is still open, another exit call adds no second alert.
    if (std::ranges::find(m_phone.alerts, c_question, &SimulatedPhone::Alert::message) !=
        m_phone.alerts.end())
        return;
    m_phone.Class("exit").On("onClick",
                             [](Self&, Arguments) -> MobileValue
                             {
                                 Application::Quit();
                                 return {};
                             });
    m_phone.alerts.push_back({"退出游戏", c_question, "退出", "继续游戏", m_phone.Make("exit"), nullptr});
}

void SimulatedSdk::AddPermissions(SimulatedPhone& phone)
{
    using Texts = std::vector<std::string>;
    using Permission = SimulatedPhone::Permission;
    auto granted = [&phone](const std::string& name) { return phone.permissions[name].granted; };
    auto refusedForGood = [&phone](const std::string& name)
    {
        const Permission& permission = phone.permissions[name];
        return permission.refused && !permission.askAgain;
    };
    // The calls chain: "with" makes an object, "permission" stores the names in it and returns the
    // same object, and "request" reads them from there. So "permission" has to come before
    // "request".
    phone.Class(AndroidPermission::c_library)
        .On("isGranted", [granted](Self&, Arguments arguments)
            { return std::ranges::all_of(std::get<Texts>(arguments[1]), granted); })
        .On("isPermanentDenied", [refusedForGood](Self&, Arguments arguments)
            { return std::ranges::any_of(std::get<Texts>(arguments[1]), refusedForGood); })
        .On(
            "with", [&phone](Self&, Arguments) { return phone.Make(AndroidPermission::c_library); }, {}, true)
        .On("permission",
            [](Self& self, Arguments arguments)
            {
                self.fields["permissions"] = arguments[0];
                return self.shared_from_this();
            })
        .On("request",
            [&phone, granted, refusedForGood](Self& self, Arguments arguments) -> MobileValue
            {
                const auto names = self.Field<Texts>("permissions");
                for (const std::string& name : names)
                {
                    Permission& permission = phone.permissions[name];
                    // A permission once granted stays so, whatever playerGrants says. One with
                    // playerGrants and askAgain both false is refused at the first request; from
                    // then on refusedForGood holds, and setting playerGrants to true no longer
                    // helps.
                    permission.granted |= permission.playerGrants && !refusedForGood(name);
                    permission.refused = !permission.granted;
                }
                const bool all = std::ranges::all_of(names, granted);
                // Worked out after the loop, so a refusal made just now counts. With onDenied the
                // flag tells whether at least one name is refused for good; with onGranted it is
                // true. An empty list counts as granted.
                const MobileValue answer[] = {names, all || std::ranges::any_of(names, refusedForGood)};
                std::get<std::shared_ptr<MobileObject>>(arguments[0])
                    ->Call(all ? "onGranted" : "onDenied", answer);
                return {};
            });
}

void SimulatedSdk::AddPlugins(SimulatedPhone& phone)
{
    // The handler keeps the pointer, not a copy of the text, so a name must live as long as the
    // handler does, as a constant does.
    auto plugin = [&phone](const char* name) -> SimulatedClass&
    {
        return phone.Class(name).On("GetInstance",
                                    [&phone, name](Self&, Arguments) { return phone.Make(name); });
    };
    auto take = [this](Self&, Arguments) -> MobileValue
    {
        if (!photo.empty())
            Messages::Send(photoReceiver, "GetImagePath", photo);
        return {};
    };
    SimulatedClass& photos = plugin(UploadPhoto::className);
    for (const char* name : {"OpenCamera", "OpenGallery", "OpenGalleryCull"})
        photos.On(name, take);
    plugin(TemperatureManager::className)
        .On("StartGetTemperature",
            [this](Self&, Arguments) -> MobileValue
            {
                // One reading for each start, as a whole number of tenths: 300 is 30 degrees. The
                // object's name must match the one that TemperatureManager::Instance makes.
                Messages::Send("Temperature", "TemperatureBroadcast", std::to_string(temperature));
                return {};
            })
        .On("StopGetTemperature", [](Self&, Arguments) { return MobileValue(); });
}

/// Some channels start only when the game says so.
void SimulatedSdk::StartWithTheGame()
{
    // The weak pointer is locked when the work runs: after the SDK's end it yields nothing, and
    // the chain of posts stops.
    MainThread::Post(
        [weak = std::weak_ptr(m_self)]
        {
            auto self = weak.lock();
            if (!self)
                return;
            SceneObject* bridge = Scenes::FindObject("SDKGameObject");
            // The scene object may not be there yet, so the work is posted anew until it is found.
            if (!bridge)
                return (*self)->StartWithTheGame();
            if ((*self)->hums)
                bridge->AddComponent<HummingMicrophone>();
            // Where this message is not sent, the result comes when the game calls init. That is
            // so with m_NewSDKVerify set, and also without a default configuration.
            if (XConfig::s_DefaultConfig && !XConfig::s_DefaultConfig->m_NewSDKVerify)
                Tell("OnInitSdk", (*self)->initResult);
        });
}

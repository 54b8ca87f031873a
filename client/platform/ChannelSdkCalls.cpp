// The game's calls into the SDK.

#include "client/core/AssetDefine.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/ImageExtensionUtil.h"
#include "client/platform/KQGAMEHelper.h"
#include "engine/device/Mobile.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/objects/Log.h"
#include "engine/rendering/textures/Picture.h"

// Passes the game's requests on to the platform's SDK: most functions turn their arguments into
// one call by name on a Mobile built from ClassName. Pay may first go to a PC launcher through
// KQGAMEHelper, and a screenshot runs as a routine that saves the picture before it tells the SDK
// its name. Whether there is a current activity, as isThere reports, decides if a launcher payment
// ends early and if the screen adaptation question is asked at all.
bool ChannelSdk::isThere()
{
    return bool(Mobile::currentActivity());
}

void ChannelSdk::StartInitSDK()
{
    // Both settings must be on; with either one off, nothing is sent.
    if (XConfig::Get().m_SDKPattern && XConfig::Get().m_NewSDKVerify)
        Mobile(ClassName).Call("init");
}

void ChannelSdk::ReqExit()
{
    Mobile(ClassName).Call("exit");
}

void ChannelSdk::SwitchAccount()
{
    Log::Info("role switchAccount");
    // Set before the call, so that the flag already says switch when the SDK begins its work.
    onLoginSucceedFlag = ELoginSucceedFlag::LoginSwitchFlag;
    Mobile(ClassName).Call("switchAccount");
}

void ChannelSdk::InitUserInfo(const std::string& accessToken, const std::string& uid,
                              const std::string& userName)
{
    Mobile activity(ClassName);
    activity.Call("showFloatView");
    activity.Call("initUserInfo", accessToken, uid, userName);
}

void ChannelSdk::ReqUploadUserData(std::int32_t action, const std::string& serverId,
                                   const std::string& serverName, const std::string& roleId,
                                   const std::string& roleName, const std::string& roleLevel,
                                   const std::string& vipLevel, float balance, const std::string& partyName,
                                   std::int64_t createTime, std::int64_t updateTime,
                                   const std::string& serverCreateTime, std::int64_t /*power*/)
{
    // The order is the receiver's and differs from the parameters above: role and party come
    // before the server, and vipLevel stands between the two times. Many neighbours are strings,
    // so a swapped pair would still compile. The last parameter is not sent.
    Mobile(ClassName).Call("updateRoleInfo", action, roleId, roleName, roleLevel, partyName, serverId,
                           serverName, serverCreateTime, createTime, vipLevel, updateTime, balance);
}

// Takes one of two ways, or both. With m_SDKPattern on and PfState QZFlash or QZPC, the order goes
// to the launcher, and then to the mobile SDK only if there is an activity. In the other cases
// isOrdered stays false and the order goes straight to the SDK call at the end.
void ChannelSdk::Pay(const std::string& gorder, const std::string& serverId, const std::string& serverName,
                     const std::string& roleId, const std::string& accessToken, const std::string& roleLevel,
                     const std::string& roleVipLevel, const std::string& roleName, std::int32_t money,
                     std::int32_t rate, const std::string& productDesc, const std::string& productId,
                     const std::string& productName, const std::string& productNumber,
                     const std::string& notifyUrl)
{
    bool isOrdered = false;
    if (XConfig::Get().m_SDKPattern)
    {
        Log::Info("UserId +=" + GetUID().value_or(""));
        // These have a launcher that takes payments.
        const GameSdkData::PfGameState platform = GameSdkData::PfState;
        isOrdered =
            platform == GameSdkData::PfGameState::QZFlash || platform == GameSdkData::PfGameState::QZPC;
        // The launcher needs just four values of the order, and a uid from the arguments kept for
        // this platform. That uid is empty when the launcher gave none.
        if (isOrdered)
            KQGAME::KQGAMEHelper::Instance()->QzPay(
                serverId, GameSdkData::GetGameValue(platform, "uid").value_or(""), productId, money, gorder);
    }
    if (isOrdered && !isThere())
        return; // the launcher was all there is to ask
    Mobile(ClassName).Call("pay", gorder, serverId, serverName, roleId, accessToken, roleLevel, roleVipLevel,
                           roleName, money, rate, productDesc, productId, productName, productNumber,
                           notifyUrl);
}

void ChannelSdk::ingotConsumption(std::int32_t type, const std::string& roleId, const std::string& roleName,
                                  const std::string& serverId, const std::string& serverName,
                                  std::int32_t TradeCount, std::int32_t RemainCount,
                                  const std::string& itemName, std::int32_t itemCount,
                                  const std::string& tradeDesc, const std::string& tradeTime)
{
    // Unlike in ReqUploadUserData, the values go out in the order of the parameters.
    Mobile(ClassName).Call("ingotConsumption", type, roleId, roleName, serverId, serverName, TradeCount,
                           RemainCount, itemName, itemCount, tradeDesc, tradeTime);
}

void ChannelSdk::StartScreenCapturer(const std::string& name)
{
    // The routine waits for the end of the frame, so the file does not exist yet when this
    // returns.
    m_bridge.StartRoutine(CaptureScreen(name));
}

// The name is taken by value because the routine outlives the call that starts it; a reference
// could dangle after the wait.
Ref<Routine> ChannelSdk::CaptureScreen(std::string name)
{
    // A name that cannot be joined to the folder ends the routine here, before anything is
    // captured.
    const std::string path = OrThrow(Files::Join(AssetManagement::AssetDefine::persistentDataPath(), name));
    // Reading the screen earlier could miss what this frame has still to draw.
    co_await EndOfFrame();
    Ref<Texture> picture = ImageExtensionUtil::ReadScreen();
    XFileUtility::WriteBytes(path, Pictures::EncodePng(*picture));
    Log::Info("The screen is saved as " + path);
    // Comes after the write, so that the file is there when the SDK hears its name. Only the name
    // is passed, without the folder.
    setScreenImage(name);
}

void ChannelSdk::setScreenImage(const std::string& name)
{
    Mobile(ClassName).Call("setScreenImage", name, Mobile::currentActivity());
}

void ChannelSdk::UpdateCapturer(const std::string& name)
{
    Mobile(ClassName).Call("updateScreenImage", name);
}

bool ChannelSdk::IsScreenAdapt()
{
    // Without an activity the answer is false and the SDK is not asked.
    return isThere() && Mobile(ClassName).Call<bool>("AndroidIsScreenAdapt");
}

void ChannelSdk::StartScreenAdaptation()
{
    Mobile(ClassName).Call("ScreenAdaptation");
}

void ChannelSdk::OpenTakePhotos()
{
    Mobile(ClassName).Call("OpenTakePhotosGallery");
}

void ChannelSdk::OnSaveImagePhoto(const std::string& filePath)
{
    Mobile(ClassName).Call("OnSeaveImagePhoto", filePath);
}

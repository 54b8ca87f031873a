/*
 * Drives permission requests and alerts against a simulated phone. An entry in phone->permissions
 * sets how the player answers and whether the system would ask again. A request enters through
 * XMobileUtility or AndroidPermission, from a script or from C++, and the tests step before they
 * look at its outcome. Answers reach the AndroidPermission component as text of the form
 * code|names|results, which some tests hand to it directly. The outcome is read from the alerts,
 * the flags in GameSdkData, the values in LocalPrefs and the recorded calls.
 */
#include "client/platform/AndroidPermission.h"

#include "client/core/LocalPrefs.h"
#include "client/platform/AlertDialog.h"
#include "client/platform/XMobileUtility.h"
#include "engine/device/Application.h"
#include "tests/client/platform/PhoneFixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
constexpr const char* c_storage = "android.permission.WRITE_EXTERNAL_STORAGE";

class AndroidPermissionTest : public PhoneTest
{
protected:
    void SetUp() override
    {
        PhoneTest::SetUp();
        phone->Class(ChannelSdk::ClassName).Returns("login", {}); // the player takes his time
        Steps(3);
    }
    // The value stored for a kind of permission, or -1 when none has been stored yet.
    static int Kept(const char* kind)
    {
        return LocalPrefs::GetInt(std::string(kind) + "_shouldShowRequestPermissionRationale", -1);
    }
};

TEST_F(AndroidPermissionTest, StorageIsAskedForUntilItIsGranted)
{
    // With this flag set, login() follows once storage is granted. Further down it is false, and a
    // grant makes no SDK call.
    GameSdkData::isLuaLogin = true;
    SimulatedPhone::Permission& storage = phone->permissions[c_storage];
    storage.playerGrants = false;
    Lua("native.XMobileUtility.requestPermissions(1, {'android.permission.WRITE_EXTERNAL_STORAGE'})");
    Step();
    ASSERT_EQ(phone->alerts.size(), 1u);
    EXPECT_EQ(phone->alerts[0].title, "请求权限");
    EXPECT_THAT(phone->alerts[0].message, HasSubstr("以下必要权限需要您授予"));
    EXPECT_EQ(phone->alerts[0].negative, "拒 绝");
    EXPECT_EQ(Kept("sdcard"), 1);
    EXPECT_FALSE(GameSdkData::sdCardPermission);

    storage.askAgain = false; // refused once more, for good
    phone->Press("允 许");
    Steps(2);
    ASSERT_EQ(phone->alerts.size(), 1u);
    EXPECT_EQ(phone->alerts[0].negative, "退 出");
    EXPECT_EQ(Kept("sdcard"), 0);
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());

    // This button leads to a grant although playerGrants is still false, and only now does the
    // login go out.
    phone->Press("设 置");
    Steps(2);
    EXPECT_TRUE(GameSdkData::sdCardPermission);
    EXPECT_THAT(TakeSdkCalls(), ElementsAre("login()"));

    GameSdkData::isLuaLogin = false;
    storage = {};
    XMobileUtility::requestPermissions(1, {c_storage}, {});
    Step();
    EXPECT_EQ(Kept("sdcard"), 1);
    EXPECT_THAT(phone->alerts, IsEmpty());
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());
    EXPECT_EQ(Mobile::openReferences(), 0);
}

TEST_F(AndroidPermissionTest, WhoeverRefusesStorageMayLeave)
{
    phone->permissions[c_storage].playerGrants = false;
    XMobileUtility::requestPermissions(1, {c_storage}, {});
    Step();
    phone->Press("拒 绝");
    Step();
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(AndroidPermissionTest, EachAnswerReachesItsCallbackOnce)
{
    Lua(R"(
        heard = ''
        native.XMobileUtility.requestPermissions(7, {'a', 'b'}, function(code, codes, names)
            heard = heard .. code .. codes[0] .. #codes .. names[0] .. names[1]
        end)
        native.AndroidPermission.SDWriteCallLua = function(granted) heard = heard .. tostring(granted) end)");
    Step();
    // The code 7, then codes[0], which is 7 as well, the number of codes, 1, and the two names,
    // indexed from 0.
    EXPECT_EQ(Lua("return heard"), "771ab");
    auto* receiver = bridge->GetComponent<AndroidPermission>();
    // Only '1201|a|0' adds to heard. Request 7 has already had its answer, the refusal with -1
    // adds nothing, and neither do texts with fewer or more than three parts.
    for (const char* message : {"7|a,b|0,0", "1201|a|0", "1201|a|-1", "", "7|a", "1|2|3|4"})
        receiver->onRequestPermissionsResult(message);
    EXPECT_EQ(Lua("return heard"), "771abtrue");
    receiver->onRequestPermissionsResult("1201||"); // the system's answer to a request that was interrupted
    receiver->onRequestPermissionsResult("x|a|0");
    TakeLog("no number");

    // A request without a callback forgets the one before.
    Lua("native.XMobileUtility.requestPermissions(8, {'c'}, function() heard = 'old' end)"
        "native.XMobileUtility.requestPermissions(8, {'c'})");
    Step();
    // The first callback would have replaced heard with 'old'. The second request with code 8
    // displaced it before the step.
    EXPECT_EQ(Lua("return heard"), "771abtrue");
}

TEST_F(AndroidPermissionTest, RemembersWhetherThePlayerWouldBeAskedAgain)
{
    // The kept value is 1 when the permission is granted, or when it was refused and may be asked
    // for again, and 0 otherwise. In the last row two names rule out a grant and nothing was
    // refused, so it is 0.
    const struct
    {
        const char* message;
        bool refused, askAgain;
        int kept;
    } cases[] = {{"2|android.permission.CAMERA|0", false, true, 1},
                 {"2|android.permission.CAMERA|-1", true, true, 1},
                 {"2|android.permission.CAMERA|-1", true, false, 0},
                 {"2|android.permission.CAMERA,other|0,0", false, true, 0}}; // two never count as granted
    auto* receiver = bridge->GetComponent<AndroidPermission>();
    for (const auto& test : cases)
    {
        SimulatedPhone::Permission& camera = phone->permissions["android.permission.CAMERA"];
        camera.refused = test.refused;
        camera.askAgain = test.askAgain;
        receiver->onRequestPermissionsResult(test.message);
        EXPECT_EQ(Kept("camera"), test.kept) << test.message;
    }
    EXPECT_EQ(Kept("audio"), -1);
    receiver->onActivityResult("200");
    EXPECT_FALSE(GameSdkData::sdCardPermission);
}

TEST_F(AndroidPermissionTest, AsksThroughTheLibraryToo)
{
    phone->permissions["b"].playerGrants = false;
    phone->permissions["b"].askAgain = false;
    Lua("native.AndroidPermission.RequestAndroidPermissions({'a', 'b'})");
    Step();
    TakeLog("ZEKLOG：never = True");
    EXPECT_TRUE(AndroidPermission::GetAndroidPermissionsStatus({"a"}));
    EXPECT_FALSE(AndroidPermission::GetAndroidPermissionsStatus({"a", "b"}));
    // One name denied for good is enough here, while GetAndroidPermissionsStatus wants all names
    // granted.
    EXPECT_TRUE(AndroidPermission::GetAndroidIsPermanentDenied({"a", "b"}));

    // An exception from the phone must not escape RequestAndroidPermissions. It ends up in the
    // log, along with its text.
    phone->Class(AndroidPermission::c_library)
        .On("request", [](SimulatedObject&, MobileArguments) -> MobileValue { throw MobileError("crash"); });
    AndroidPermission::RequestAndroidPermissions({"a"});
    TakeLog("ZEKLOG:权限申请错误");
    EXPECT_THAT(TakeLog("errStatus"), HasSubstr("errStatus = crash"));

    EXPECT_EQ(AndroidPermission::RequestPhonePermission(), 0); // granted at once here
    phone->calls.clear();
    EXPECT_EQ(AndroidPermission::RequestPhonePermission(), 0);
    EXPECT_EQ(phone->calls.size(), 1u);
}

TEST_F(AndroidPermissionTest, AnUnfinishedAlertSaysWhatItLacks)
{
    Lua(R"(
        Tools = native.Assets.Scripts.Utility
        alert = Tools.AlertDialog()
        alert:setTitle("title")
        alert:create()
        alert:show())");
    EXPECT_THAT(phone->toasts, ElementsAre("isMessageSet=False"));
    EXPECT_THAT(phone->alerts, IsEmpty());

    // The script drops its reference and collects garbage while the alert is showing. The listener
    // must still run on the press, with a usable dialog and -1, Android's number for the positive
    // button.
    Lua(R"(
        alert = Tools.AlertDialog()
        alert:setTitle("title")
        alert:setMessage("message")
        alert:setPositiveButton("yes", Tools.DialogOnClickListener(function(dialog, button)
            pressed = button .. " " .. tostring(dialog and dialog.show ~= nil)
        end))
        alert:setNegativeButton("no", nil)
        alert:create()
        alert:show()
        alert = nil
        collectgarbage())");
    phone->Press("yes");
    Step();
    EXPECT_EQ(Lua("return pressed"), "-1 true");
}
} // namespace

/*
 * Checks XUtility's helpers: byte sizes, layer masks, colours, device facts, version texts and the
 * hit test from an interface point into the world. Many are called from scripts as well as from
 * C++, because numbers and results cross that border in another form. The device tests set
 * Device::facts first and then compare what the helpers report.
 */
#include "client/core/XUtility.h"

#include "client/core/XAssetsFiles.h"
#include "client/core/XVersionFile.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RaycastHit.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/DebugDraw.h"
#include "tests/support/Fixture.h"

namespace
{
class XUtilityTest : public FrameTest
{
};

TEST_F(XUtilityTest, SmallHelpers)
{
    // Sizes below 1024, negative ones included, stay in bytes. 1048575 is still KB and rounds up
    // to 1024.00, and MB is the largest unit, so 5 shifted by 30 gives 5120.00 MB.
    for (auto [bytes, text] : {std::pair<std::int64_t, const char*>(-5, "-5 B"),
                               {1023, "1023 B"},
                               {1024, "1.00 KB"},
                               {1536, "1.50 KB"},
                               {1048575, "1024.00 KB"},
                               {1048576, "1.00 MB"},
                               {std::int64_t(5) << 30, "5120.00 MB"}})
        EXPECT_EQ(XUtility::FormatBytes(bytes), text);
    EXPECT_EQ(Lua("return native.XUtility.FormatBytes(1535.9)"), "1.50 KB");
    EXPECT_EQ(Lua("return native.XUtility.FormatBytes(1 / 0)"), "0 B"); // a speed before any time has passed
    // Bit numbers wrap at 32: 33 counts as 1, so bits 0 and 1 give 3, and -1 counts as 31, the
    // sign bit. SubMask below clears bits 1 and 2 (34 - 32) from 7, which leaves 1.
    EXPECT_EQ(XUtility::AddMask(0, {0, 33}), 3);
    EXPECT_EQ(XUtility::AddMask(0, {-1}), INT32_MIN);
    EXPECT_EQ(Lua("return native.XUtility.SubMask(7, {1, 34})"), "1");
    EXPECT_EQ(XUtility::L2CGetFileName("a/b\\c.txt") + XUtility::L2CGetFileName("d"), "c.txtd");
    EXPECT_NE(LuaFails("native.XUtility.LoadAssembly('/none')"), "");

    EXPECT_EQ(XUtility::ColorToUint(c_white), 0xFFFFFFFF);
    // The bytes run alpha, red, green, blue. Red 2 is held to FF, green -1 to 00, and blue 0.5
    // becomes 127.5, cut to 7F.
    EXPECT_EQ(XUtility::ColorToUint({2, -1, 0.5f, 0}), 0x00FF007F); // nothing spills
    EXPECT_EQ(Lua("local c = native.XUtility.UintToColor(0x80FF0000) return c.r .. c.g .. c.b .. "
                  "math.floor(c.a * 255 + 0.5)"),
              "1.00.00.0128");
}

TEST_F(XUtilityTest, ScriptsUseTheHelpersAsTheyAlwaysDid)
{
    // These classes can be created without arguments, and blank words for the trie or a nil table
    // must not raise an error.
    Lua(R"(
        for _, class in ipairs{native.WebSCRequest, native.LocalCacheUtility, native.XFileUtility, native.XUtility,
                               native.VIrad.Utils.StringUtils} do
            assert(class())
        end
        native.ShieldWordTrie():InsertKeys({" ", "."})
        assert(native.XBaseUtility.ToLuaTable(nil) == nil)
        local file = native.XAssetsFiles.FileStruct()
        assert(file.path == "" and file.size == 0 and file.tag == -1))");
}

TEST_F(XUtilityTest, TellsOfTheDevice)
{
    for (auto [way, isValid, isWifi, isCarrier] : {std::tuple(Reachability::None, false, false, false),
                                                   {Reachability::Carrier, true, false, true},
                                                   {Reachability::LocalNetwork, true, true, false}})
    {
        Device::facts.reachability = way;
        EXPECT_EQ(XUtility::IsNetworkValid(), isValid);
        EXPECT_EQ(XUtility::IsNetworkWifi(), isWifi);
        EXPECT_EQ(XUtility::IsNetwork4G(), isCarrier);
    }
    EXPECT_EQ(XUtility::IsSupportsASTC(), -1);
    Device::facts.textureFormats = {49, 48, 51};
    EXPECT_EQ(XUtility::IsSupportsASTC(), 50);

    Device::facts.applicationVersion = "1.2";
    // Without a version file the application version stands alone. With one, its two svnVer values
    // are appended to 1.2, one for each line.
    EXPECT_EQ(XUtility::GetGameVerion(), "1.2");
    XAssetsFiles::s_CurrentVersion = New<XVersionFile>();
    XAssetsFiles::s_CurrentVersion->p_ArtVersion.svnVer = "34";
    XAssetsFiles::s_CurrentVersion->p_DevVersion.svnVer = "56";
    EXPECT_EQ(XUtility::GetGameVerion(), "Art     1.2.34\nDev    1.2.56");
}

TEST_F(XUtilityTest, FindsTheWorldUnderAPointOfTheInterface)
{
    RaycastHit hit;
    Vector3 center(Screen::width() / 2.0f, Screen::height() / 2.0f, 0);
    EXPECT_FALSE(XUtility::ScreenPointToScene(center, hit, {"Default"})); // no cameras
    for (const char* tag : {"MainCamera", "GUICamera"})
    {
        SceneObject* object = SceneObject::Make(tag);
        object->tag = tag;
        object->AddComponent<Camera>()->orthographic = *tag == 'G';
        // The interface camera stands 500 units aside, so the point has to be carried from its
        // view to the main camera's. Using its world position directly would miss the box.
        object->transform()->setPosition({*tag == 'G' ? 500 : 0, 0, 0});
    }
    SceneObject* box = SceneObject::Make("box");
    box->transform()->setPosition({0, 0, 10});
    box->AddComponent<BoxCollider>();
    box->setLayer(Layers::c_ui);
    // The box is on the interface layer, so "Default" does not find it, and an unknown layer name
    // is passed over without an error.
    EXPECT_FALSE(XUtility::ScreenPointToScene(center, hit, {"Default", "no such layer"}));
    EXPECT_TRUE(XUtility::ScreenPointToScene(center, hit, {"Default", Layers::Name(Layers::c_ui)}));
    // The near face of the box is at 9.5. The tolerance admits a distance measured from the camera
    // as well as from 0.3 in front of it.
    EXPECT_NEAR(hit.distance, 9.5f - 0.3f, 0.31f);
    EXPECT_FALSE(XUtility::ScreenPointToScene({0, 0, 0}, hit, {Layers::Name(Layers::c_ui)}));
    // One shape for each of the three calls made since the cameras exist; the first call, without
    // cameras, drew nothing. Index 1 is the hit, drawn in green. Counted before the script's call.
    ASSERT_EQ(DebugDraw::shapes().size(), 3u);
    EXPECT_EQ(DebugDraw::shapes()[1].color, (Color{0, 1, 0}));
    LuaState::Set("x", center.x);
    LuaState::Set("y", center.y);
    // A script passes the point as three numbers and gets the hit as a second result, not through
    // an argument.
    EXPECT_EQ(Lua("local isHit, hit = native.XUtility.ScreenPointToScene(x, y, 0, {'UI'}) return "
                  "hit.transform.name"),
              "box");
}
} // namespace

/*
 * Tests the loading screen: its progress bar and listeners, its texts, and the pictures behind
 * them, which come from the package, from a script's choice or from a group shown in the game. The
 * screen is driven through static functions that act on one shared instance, and these must also
 * be harmless while no view is open. Pictures chosen by name are loaded over several frames before
 * Open and are held by reference counts until Close, so the tests step until the callback comes
 * and then count references.
 */
#include "client/launch/DefaultLoaderGUI.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/XConfig.h"
#include "client/gui/screen/XImageAdapt.h"
#include "engine/device/Screen.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "tests/client/launch/ViewFixture.h"

using testing::ElementsAre;

namespace
{
/// One bundle with pictures, in the package.
class PictureBundles : public AssetManagement::DefaultAssetLoaderOptions
{
public:
    // An empty bundle name goes with ContainsAsset being false, so both answers agree that a name
    // is unknown.
    std::string GetAssetBundleName(const std::string& name) const override { return Has(name) ? "p" : ""; }
    bool GetAssetBundleIsBuildin(const std::string&) const override { return true; }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return Has(name); }

private:
    // "sea" has both kinds of title and "hill" has none, which lets the tests cover pictures with
    // and without them.
    static bool Has(const std::string& name)
    {
        return name == "sea.png" || name == "sea_title.png" || name == "sea_careertitle.png" ||
               name == "hill.png";
    }
};

class DefaultLoaderGUITest : public ViewTest
{
protected:
    // Gives null if the path is not found, but the helpers and most tests use the result
    // unchecked, so the view must be open and the path right.
    template <class T>
    static T* Part(const std::string& path)
    {
        Transform* found = DefaultLoaderGUI::Instance()->transform()->GetChild(0)->Find(path);
        return found ? found->GetComponent<T>() : nullptr;
    }
    static std::string Shown(const char* line) { return Part<Text>(std::string("Canvas/") + line)->text(); }
    // Looks at the object's own switch; a hidden parent would go unnoticed.
    static bool IsShown(const char* name)
    {
        return Part<Transform>(std::string("Canvas/") + name)->sceneObject()->activeSelf();
    }
    static std::string Background() { return Part<Image>("Canvas/Image_bg1")->sprite()->name(); }

    /// Makes sprites of the names loadable.
    void ShipPictures()
    {
        // The pixels are blank, but the size matters: a test expects the image to take on 96 by
        // 112.
        const std::string picture = Pictures::EncodePng(96, 112, std::vector<Color32>(96 * 112));
        auto options = New<PictureBundles>();
        // The manager needs the options before the first load, and the same options tell where the
        // bundle has to be written.
        AssetManagement::AssetManager::Instance()->Initialize(options);
        std::vector<ContentFile> files;
        for (const char* name : {"sea.png", "sea_title.png", "sea_careertitle.png", "hill.png"})
            files.push_back({name, picture, R"({"isSprite": true})"});
        WriteFile(options->GetBuildinAssetPath("p"), BundleBytes(files, "p"));
    }
    // Adds up the counts of everything in the asset cache. Zero after Close shows that the screen
    // has given back what it held.
    static int References()
    {
        int count = 0;
        for (const auto& [id, info] : AssetManagement::AssetCache::AllRawObjectMap())
            count += info->m_ReferenceCount;
        return count;
    }
};

TEST_F(DefaultLoaderGUITest, TheBarTellsHowFarItIs)
{
    // The first listener is set before Open and must be dropped. Had it been kept, it would set
    // heard to nil and the later checks of heard would fail.
    Lua(R"(
        loader, heard = native.DefaultLoaderGUI, {}
        loader.SetSliderOnCompleteAction(function() heard = nil end) -- too early to count
        loader.Open()
        loader.SetSliderOnCompleteAction(function() heard[#heard + 1] = "done" end)
        loader.SetSliderUpdateAction(function(value) last = value end)
        loader.SetProgress(0.999, 0))");
    // The percentage is cut off, not rounded: 0.999 gives 99.9 and shows 99, so that 100 is not
    // shown too early.
    EXPECT_EQ(Shown("progressText"), "99/100");
    Steps(20);
    EXPECT_EQ(Lua("return #heard"), "0") << "a jump completes nothing";
    Lua("loader.SetProgress(0) loader.SetProgress(0.5, 1)");
    Steps(20);
    // This move takes over from one still under way. Eight frames must fall short of 0.2 s, so a
    // frame lasts less than 0.025 s, and the 20 frames before cannot have used up the full second
    // of the move to 0.5.
    Lua("loader.SetProgress(1, 0.2)");
    Steps(8);
    EXPECT_EQ(Lua("return last > 0.6 and last < 1 and #heard"), "0");
    Steps(4);
    EXPECT_EQ(Shown("progressText"), "100/100");
    // Lua writes the float 1 as "1.0", so the last value must be exactly the end of the bar and
    // not merely close to it.
    EXPECT_EQ(Lua("return last .. heard[1]"), "1.0done");
    Lua("loader.SetProgress(0.3, 0.1)");
    Steps(8);
    EXPECT_EQ(Lua("return #heard"), "1") << "each listener hears one end";
}

TEST_F(DefaultLoaderGUITest, AScriptsErrorDoesNotKeepItOpen)
{
    Lua(R"(
        local loader = native.DefaultLoaderGUI
        loader.Open()
        loader.SetSliderUpdateAction(function() error("moved") end)
        loader.SetSliderOnCompleteAction(function() error("arrived") end))");
    // Added after the script's failing listener, so Close is reached only if the error does not
    // cut off those that follow.
    DefaultLoaderGUI::SetSliderOnCompleteAction(&DefaultLoaderGUI::Close);
    DefaultLoaderGUI::SetProgress(0.5f, 0);
    TakeLog("moved");
    // Without this the running bar would report "moved" again, and the test wants just the error
    // of the arrival from here on.
    DefaultLoaderGUI::Instance()->SliderDOValueUpdateAction = nullptr;
    DefaultLoaderGUI::SetProgress(1, 0.1f);
    Steps(10);
    // Close ran from inside the bar's own completion, so the screen must bear being taken down
    // while it is calling its listeners.
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    TakeLog("arrived");
}

TEST_F(DefaultLoaderGUITest, ItMayBeDrivenWhileItIsClosed)
{
    // Ends with Close, so one run also takes an open screen back to the closed state.
    auto drive = []
    {
        DefaultLoaderGUI::SetProgress(1);
        DefaultLoaderGUI::SetContenText("a");
        DefaultLoaderGUI::SetText("Canvas/Text", "a");
        DefaultLoaderGUI::SetSliderState(true);
        DefaultLoaderGUI::PlayVideo("a.mp4");
        DefaultLoaderGUI::PauseVideo();
        DefaultLoaderGUI::Close();
    };
    // Driven in three states: before any Open, after an Open that failed, and with a view in
    // place.
    drive();
    WritePackage("load_background", "no bundle");
    DefaultLoaderGUI::Open();
    TakeLog("DefaultLoaderGUI::Load . ");
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    drive();
    WritePackage("load_background", Packed("load_background"));
    DefaultLoaderGUI::Open();
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit());
    EXPECT_TRUE(DefaultLoaderGUI::isLoadComplete());
    drive();
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    EXPECT_FALSE(DefaultLoaderGUI::isLoadComplete());
    // Lets frames pass after the Close, in which nothing begun by SetProgress or PlayVideo may
    // reach for the view that is gone.
    Steps(3);
}

TEST_F(DefaultLoaderGUITest, TextsAndTheBarComeAndGoTogether)
{
    DefaultLoaderGUI::Open();
    DefaultLoaderGUI::SetContenText("content");
    DefaultLoaderGUI::SetVerText("version");
    DefaultLoaderGUI::SetDescText("description");
    EXPECT_EQ(Shown("Text") + Shown("Text_ver") + Shown("descText"), "contentversiondescription");
    DefaultLoaderGUI::SetText("Canvas/descText", "other");
    EXPECT_EQ(Shown("descText"), "other");
    // The bar's switch also governs the texts and the background behind them, so they cannot be
    // left standing alone.
    DefaultLoaderGUI::SetSliderState(false);
    for (const char* part : {"Slider", "progressText", "Text", "descText", "Background"})
        EXPECT_FALSE(IsShown(part)) << part;
    DefaultLoaderGUI::SetSliderState(true);
    EXPECT_TRUE(IsShown("Slider") && IsShown("Text"));
}

TEST_F(DefaultLoaderGUITest, PackagePicturesFollowEachOther)
{
    XConfig::s_DefaultConfig = New<XConfig>();
    // The second name is not in the package and has to be passed over without stopping the
    // sequence.
    XConfig::s_DefaultConfig->m_startLoadImgs = {"load_1.jpg", "missing.jpg", "load_2.jpg"};
    for (const char* name : {"load_1.jpg", "load_2.jpg", "start_1.jpg"})
        WritePackage(name, Packed(name));
    // A title belongs to its picture by name, "title_" before the picture's own. Any picture will
    // do as its content.
    WritePackage("title_load_1.jpg", Packed("start_2.jpg"));
    DefaultLoaderGUI::Open();
    auto* background = Part<Image>("Canvas/Image_bg1");
    Sprite* first = background->sprite();
    EXPECT_TRUE(IsShown("Image_bg4_title"));
    EXPECT_EQ(Part<Image>("Canvas/Image_bg2")->color().a, 0) << "it must not hide them";
    // 68 steps of 0.1 s make 6.8 s, when the first sprite is still in place but its title has
    // gone. Four more make 7.2 s, so the change of sprite falls in between.
    Steps(68, 0.1);
    EXPECT_EQ(background->sprite(), first);
    EXPECT_FALSE(IsShown("Image_bg4_title")) << "the others have no title";
    Steps(4, 0.1);
    EXPECT_NE(background->sprite(), first);
}

TEST_F(DefaultLoaderGUITest, ScriptsChooseTheNextPicturesAndGiveThemBack)
{
    ShipPictures();
    Lua("native.DefaultLoaderGUI.SetImgBg('sea', '5,-8.5', function() chosen = true end)");
    // The pictures load over several frames, and the callback tells when all of them are there.
    StepUntil([&] { return Lua("return chosen") == "true"; });
    // One reference each for the picture, its title and its career title, held before the screen
    // is even open.
    EXPECT_EQ(References(), 3);
    DefaultLoaderGUI::Open();
    EXPECT_EQ(Background(), "sea");
    EXPECT_TRUE(IsShown("Image_bg1_title") && IsShown("Image_bg2"));
    EXPECT_FALSE(IsShown("Image_bg2_title"));
    Steps(3);
    RectTransform& second = *Part<Image>("Canvas/Image_bg2")->rectTransform();
    // The text "5,-8.5" has become the place of the second image, which also takes the size of its
    // picture.
    EXPECT_EQ(second.anchoredPosition(), Vector2(5, -8.5f));
    EXPECT_EQ(second.size(), Vector2(96, 112));
    DefaultLoaderGUI::Close();
    EXPECT_EQ(References(), 0);

    DefaultLoaderGUI::Open();
    // The choice served for one showing. After Close the next Open is back at the usual picture.
    EXPECT_EQ(Background(), "load_night");
    // With no name there is nothing to load, so the callback comes within the call, and just once.
    Lua("chosen = 0 native.DefaultLoaderGUI.SetImgBg('', '', function() chosen = chosen + 1 end)");
    EXPECT_EQ(Lua("return chosen"), "1");
}

TEST_F(DefaultLoaderGUITest, APlaceThatIsNoneGivesTheUsualOne)
{
    ShipPictures();
    // A half-empty pair, a single number, words and an infinite value are all refused as a whole:
    // "3," does not give x = 3 but the usual place.
    for (const char* place : {",5", "3,", "3", "here,there", "3,inf"})
    {
        bool isChosen = false;
        DefaultLoaderGUI::SetImgBg("sea", place, [&] { isChosen = true; });
        StepUntil([&] { return isChosen; });
        DefaultLoaderGUI::Open();
        EXPECT_EQ(Part<Image>("Canvas/Image_bg2")->rectTransform()->anchoredPosition(), Vector2(17, -69))
            << place;
        DefaultLoaderGUI::Close();
    }
}

TEST_F(DefaultLoaderGUITest, InTheGameItShowsAGroupOfPictures)
{
    ShipPictures();
    bool isLoaded = false;
    // "lost" cannot be found, yet the callback must come, or whoever waits for the group would
    // wait forever.
    DefaultLoaderGUI::SetImgBgGroup({"sea", "hill", "sea", "lost"}, [&] { isLoaded = true; });
    DefaultLoaderGUI::SetImgBg("default", "", {}); // ends no load but its own
    StepUntil([&] { return isLoaded; });
    EXPECT_EQ(References(), 2) << "twice the same picture is one";
    // Set before Open, which then takes the group instead of the pictures used at the start.
    DefaultLoaderGUI::isEnterGame = true;
    DefaultLoaderGUI::Open();
    auto* front = Part<Image>("Canvas/Image_bg1");
    auto* back = Part<Image>("Canvas/Image_bg2");
    EXPECT_EQ(Background(), "sea");
    EXPECT_EQ(front->color().a, 1);
    // The lower sibling index lies behind, so the front image can fade in over the back one.
    EXPECT_LT(back->transform()->siblingIndex(), front->transform()->siblingIndex());
    // At 2.5 s "hill" is fading in. At 3.5 s it is fully there, and at 4.5 s "sea" has returned
    // and has finished its own fade.
    Steps(25, 0.1);
    EXPECT_EQ(Background(), "hill");
    EXPECT_LT(front->color().a, 1);
    EXPECT_EQ(back->sprite()->name(), "sea") << "it fades in over the last one";
    Steps(10, 0.1);
    EXPECT_EQ(front->color().a, 1);
    Steps(10, 0.1);
    EXPECT_EQ(Background(), "sea");
    EXPECT_EQ(front->color().a, 1);
    DefaultLoaderGUI::Close();
    EXPECT_EQ(References(), 0);
    // Three seconds are longer than the first picture's turn, so a change still pending after
    // Close would show up here.
    Steps(30, 0.1);
}

TEST_F(DefaultLoaderGUITest, TitlesFitTheScreen)
{
    // Must come before Open: the title's scale and place are checked straight after it, without a
    // frame in between.
    Screen::SetActual(2400, 1080);
    DefaultLoaderGUI::Open();
    EXPECT_NEAR(Part<Transform>("Canvas/Image_bg4_title")->localScale().x, 0.8f, 0.001f);
    EXPECT_EQ(Part<Image>("Canvas/Image_bg2_title")->rectTransform()->anchoredPosition(), Vector2(0, 105));
    EXPECT_TRUE(Part<XImageAdapt>("Canvas/Image_bg1")->specialScale) << "there is no video";
    EXPECT_EQ(Part<Camera>("Camera")->depth, 99);
}
} // namespace

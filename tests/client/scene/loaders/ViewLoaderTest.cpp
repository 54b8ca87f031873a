#include "client/scene/loaders/ViewLoader.h"

#include "client/assets/AssetCache.h"
#include "client/scene/loaders/SceneAudioPrefabLoader.h"
#include "client/scene/loaders/SceneCut.h"
#include "client/scene/loaders/TalkBackground.h"
#include "client/scene/loaders/XLoadExImage.h"
#include "client/scene/look/ProjectedShadows.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/media/AudioSource.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/client/PackageAssets.h"

using namespace AssetManagement;

namespace
{
class LoadersTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        Offer({{"GUI_CommonLoad_View.prefab", "{}"},
               {"bird.prefab", R"({"position": [3, 0, 0], "components": [{"type": "AudioSource"}]})"}});
    }
};

/// A load that is over when the test says so.
class SlowLoader : public AssetInternalLoader
{
public:
    SlowLoader() : AssetInternalLoader(NonExist) {}
    bool IsDone() override { return isOver; }

    bool isOver = false;
};
} // namespace

TEST_F(LoadersTest, AViewThatLoadsShowsTheCommonOne)
{
    auto* view = SceneObject::Make("view")->AddComponent<ViewLoader>();
    view->ReStart();
    TakeLog("ViewLoader::Start loader is null");
    // The Lua factory and the view it returns write into one global string, so the order of
    // creation, refresh and disposal can be compared at once. The pattern keeps just the trailing
    // letters and digits of the name, which drops any path before it.
    Lua(R"(log = ""
        function G_FUNC_CREATE_VIEW(name, object)
            log = log .. name:match("%w+$") .. " "
            return {on_open_refresh = function(self) log = log .. self.targetViewName .. " " end,
                    dispose = function() log = log .. "gone" end}
        end)");
    const Ref<SlowLoader> real = New<SlowLoader>();
    view->loader = real;
    view->targetViewName = "Bag";
    view->ReStart();
    // Ten frames pass with checkDownload still on, so the missing view is a decision of the loader
    // and not a matter of time.
    Steps(10);
    EXPECT_FALSE(view->instanceLoadGameObject) << "nothing is downloaded for it";
    view->checkDownload = false;
    WaitUntil([&] { return view->instanceLoadGameObject; });
    EXPECT_EQ(Lua("return log"), "CommonLoadView Bag ");
    view->targetViewName = "Shop";
    // With the common view already up, a restart only refreshes it: the log gains "Shop" but no
    // second "CommonLoadView".
    view->ReStart();
    EXPECT_EQ(Lua("return log"), "CommonLoadView Bag Shop ");
    real->isOver = true;
    Steps(2);
    EXPECT_FALSE(view->instanceLoadGameObject);
    EXPECT_EQ(Lua("return log"), "CommonLoadView Bag Shop gone");
    // The prefab counts as given back only once the loader's object is gone, so the cache is asked
    // after that.
    DestroyNow(view->sceneObject());
    EXPECT_FALSE(AssetCache::ContainsRawObject("GUI_CommonLoad_View.prefab")) << "given back";
}

TEST_F(LoadersTest, TheCommonViewGoesWithTheLoadThoughItWasHidden)
{
    Lua("function G_FUNC_CREATE_VIEW() return {dispose = function() end} end");
    auto* view = SceneObject::Make("view")->AddComponent<ViewLoader>();
    const Ref<SlowLoader> real = New<SlowLoader>();
    view->loader = real;
    view->checkDownload = false;
    view->ReStart();
    WaitUntil([&] { return view->instanceLoadGameObject; });
    view->sceneObject()->SetActive(false);
    // Counted after the object was hidden, so that only lines written by the restart itself can
    // make a difference.
    const std::size_t lines = log().size();
    view->ReStart(); // it waits until it is shown, and nobody needs a warning
    EXPECT_EQ(log().size(), lines);
    // The load ends while the loader is hidden. The view must still go once the object is shown
    // again, or it would stay on the screen for good.
    real->isOver = true;
    Steps(2);
    view->sceneObject()->SetActive(true);
    Steps(2);
    EXPECT_FALSE(view->instanceLoadGameObject);
}

TEST_F(LoadersTest, ScenesGetSoundsAndDecorations)
{
    auto* sound = SceneObject::Make("sound")->AddComponent<SceneAudioPrefabLoader>();
    sound->prefabName = "bird";
    sound->maxDistance = 30;
    // The memory figure matters to the LowMemory cut alone. The other cut keeps its default type
    // and loads on the same device.
    Device::facts.systemMemory = 1024;
    auto* cut = SceneObject::Make("statue")->AddComponent<SceneCut>();
    cut->cutType = SceneCut::CutType::LowMemory;
    cut->assetName = "bird.prefab";
    cut->transform()->setPosition({100, 0, 0});
    auto* important = SceneObject::Make("statue")->AddComponent<SceneCut>();
    important->assetName = "bird.prefab";
    important->transform()->setPosition({100, 0, 0});
    // Waiting for the other two gives the LowMemory cut the same time to load, which makes its
    // missing child meaningful.
    WaitUntil([&] { return sound->transform()->childCount() && important->transform()->childCount(); });
    EXPECT_EQ(sound->transform()->GetChild(0)->localPosition(), c_zero);
    EXPECT_EQ(sound->sceneObject()->GetComponentInChildren<AudioSource>()->maxDistance, 30);
    // The prefab's own position of 3 is kept in world space although its parent stands at 100. The
    // sound's child, in contrast, loses that 3 and sits at its parent's origin.
    EXPECT_EQ(important->transform()->GetChild(0)->position().x, 3);
    EXPECT_EQ(cut->transform()->childCount(), 0) << "the device has no more than that";
    for (Component* loader : {static_cast<Component*>(sound), static_cast<Component*>(important)})
        DestroyNow(loader->sceneObject());
    EXPECT_FALSE(AssetCache::ContainsRawObject("bird.prefab")) << "given back";
}

TEST_F(LoadersTest, ADialogueHasTheSceneBehindIt)
{
    // Static, so that the lambda can count without a capture, and set to 0 by hand because a
    // static keeps its value if the test runs again in the same process.
    static int s_hidden;
    s_hidden = 0;
    ProjectedShadows::SetVisible = [](bool visible)
    {
        s_hidden += !visible;
        return true;
    };
    // The width is limited to 1280 while the height stays 600. Scaling both alike would have given
    // 1280 by 400.
    Screen::SetActual(1920, 600);
    auto* image = SceneObject::Make("image")->AddComponent<RawImage>();
    SceneObject* eye = SceneObject::Make("eye");
    // The eye sleeps while it is put together, so that rawImage is set before TalkBackground wakes
    // up and makes the target.
    eye->SetActive(false);
    auto* camera = eye->AddComponent<Camera>();
    auto* talk = eye->AddComponent<TalkBackground>();
    talk->rawImage = image;
    eye->SetActive(true);
    ASSERT_TRUE(camera->target());
    EXPECT_EQ(Vector2(camera->target()->width(), camera->target()->height()), Vector2(1280, 600));
    EXPECT_EQ(image->texture(), camera->target());
    EXPECT_EQ(image->color().a, 0);
    talk->isUpdate = true;
    Step();
    EXPECT_EQ(image->color().a, 1);
    EXPECT_EQ(s_hidden, 1);
    talk->isUpdate = false;
    Steps(3);
    EXPECT_EQ(s_hidden, 1) << "the last picture stays";
    // The hook is static and would carry this lambda into later tests.
    ProjectedShadows::SetVisible = nullptr;
}

TEST_F(LoadersTest, APictureFileBecomesAnImage)
{
    const std::string file = folder / "data/face.png";
    WriteFile(file, Pictures::EncodePng(4, 2, std::vector<Color32>(8)));
    auto* loader = SceneObject::Make("face")->AddComponent<XLoadExImage>();
    loader->loadImage = loader->AddComponent<Image>();
    LuaState::Set("face", Ref<XLoadExImage>(loader));
    Lua("face.loadComplete = function(texture) width = texture.width end face:StartLoadImage(nil)");
    // A nil path and a path that leads nowhere come first, and neither may stop the real one from
    // arriving.
    Lua("face:StartLoadImage('/nowhere.png') face:StartLoadImage('" + file + "')");
    WaitUntil([&] { return loader->loadImage->sprite(); });
    EXPECT_EQ(Lua("return width"), "4");
}

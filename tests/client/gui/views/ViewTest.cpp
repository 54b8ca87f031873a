/*
 * Checks how a view gives named widgets to scripts, how a loader fills itself with a copy of its
 * template, and how a pool makes such copies ahead of time. The loader tests offer a small prefab,
 * call StartLoad and step frames until the loader has its copy. If a pool already holds one for
 * the same template, the loader takes that over and the pool makes another. Several tests end an
 * object halfway, to pin down what listeners still hear and what the cache still holds.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/PreCreateCachePool.h"
#include "client/gui/views/XLoader.h"
#include "tests/client/PackageAssets.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
// Two entries share the name "title" on purpose: one points at a component, the other at a whole
// object, so a test can tell which of them was found.
constexpr const char* c_view = R"({
    "components": [{"type": "XGUI::XView", "fields": {"m_Objects": {"m_EngineObjects": [
        {"m_Name": "title", "m_Component": {"ref": "Title:Transform"}},
        {"m_Name": "page", "m_Component": {"ref": "Page:XGUI::XView"}},
        {"m_Name": "title", "m_Component": {"ref": "Page"}}]}}}],
    "children": [{"name": "Title"}, {"name": "Page", "components": [{"type": "XGUI::XView"}]}]
})";

class ViewTest : public PackageAssetsTest
{
protected:
    /// Loads "box.prefab", whose copies are called "box(Clone)".
    XLoader* MakeLoader()
    {
        // Setting the template starts nothing; a test has to call StartLoad itself. The script
        // global "loader" is the same object.
        auto* loader = SceneObject::Make("loader")->AddComponent<XLoader>();
        loader->setTemplateAsset("box.prefab");
        LuaState::Set("loader", Ref<XLoader>(loader));
        return loader;
    }
    static ContentFile Box() { return {"box.prefab", R"({"rect": {"anchoredPosition": [7, 8]}})"}; }
};

TEST_F(ViewTest, HandsItsWidgetsToTheScripts)
{
    SceneObject* object = Instantiate(TemplateFromJson(c_view));
    LuaState::Set("view", Ref<Object>(object->GetComponent<XView>()));
    // InitInject writes the entries into the table in order, so a later "title" replaces the
    // earlier one, while Get returns the first match. Get goes by the entry's name, which is why
    // 'Title', the name of the child object, gives nil.
    Lua("widgets = {}; view:InitInject(widgets)");
    Transform* title = object->transform()->Find("Title");
    Transform* page = object->transform()->Find("Page");
    EXPECT_EQ(LuaState::Get<Ref<Object>>("widgets.page"), page->GetComponent<XView>());
    EXPECT_EQ(LuaState::Get<Ref<Object>>("widgets.title"), page->sceneObject()) << "the later one wins";
    EXPECT_EQ(object->GetComponent<XView>()->Get("title"), title) << "the earlier one wins";
    EXPECT_EQ(Lua("return view:Get('Title')"), "nil");
}

TEST_F(ViewTest, ClearsItsWidgetsOnceWhenItEnds)
{
    SceneObject* object = ObjectFromJson(c_view);
    LuaState::Set("view", Ref<Object>(object->GetComponent<XView>()));
    // The view's listener clears the events while the view is ending, yet the page is still told,
    // after the view. Ending the view by hand and then destroying it adds nothing more to the
    // text.
    Lua("told = '' "
        "view.onDestroy:AddListener(function() told = told .. 'view ' view:ClearEvent() end) "
        "view:Get('page').onDestroy:AddListener(function() told = told .. 'page ' end) "
        "view:OnDestroy()");
    EXPECT_EQ(Lua("return told"), "view page ");
    EXPECT_EQ(Lua("return view:Get('page')"), "nil");
    DestroyNow(object);
    EXPECT_EQ(Lua("return told"), "view page ");
}

TEST_F(ViewTest, ALoaderShowsOneCopyOfItsTemplate)
{
    Offer({Box()});
    Ref<XLoader> loader = MakeLoader();
    Lua("updates = 0; loader.onUpdateRendererLua:AddListener(function() updates = updates + 1 end)");
    // The exception from this listener must not stop the load: the copy is still set and the
    // update event still comes.
    loader->onCreateRenderer()->AddListener(
        [](XLoader::LoaderItemRenderer* made)
        {
            EXPECT_EQ(made->gameObject()->id(), made->instanceID());
            throw std::runtime_error("a listener failed");
        });
    // Starting twice in a row, and once more when the copy is there, leaves a single child. The
    // count of 2 updates is one for the load and one for ForceRefresh.
    loader->StartLoad();
    loader->StartLoad();
    WaitUntil([&] { return loader->render != nullptr; });
    TakeLog("a listener failed");
    loader->StartLoad();
    Steps(3);
    EXPECT_EQ(loader->transform()->childCount(), 1);
    EXPECT_EQ(loader->render->transform()->anchoredPosition(), Vector2(7, 8));
    Lua("loader:ForceRefresh()");
    EXPECT_EQ(Lua("return updates"), "2");

    EXPECT_TRUE(AssetManagement::AssetCache::ContainsRawObject("box.prefab"));
    // The "and" gives the template's name only if the copy is still set, so one value checks both.
    Lua("loader.onDestroy:AddListener(function() last = loader.render and loader.templateAsset end)");
    DestroyNow(loader->sceneObject());
    EXPECT_EQ(Lua("return last"), "box.prefab") << "all is still there while the end is told";
    EXPECT_FALSE(AssetManagement::AssetCache::ContainsRawObject("box.prefab")) << "given back";
}

TEST_F(ViewTest, ALoaderThatEndsHearsNothingOfItsLoad)
{
    Offer({Box()});
    Ref<XLoader> loader = MakeLoader();
    loader->StartLoad();
    // The load is still running here. The twenty steps give it time to arrive and show that no
    // copy is made for a loader that has ended.
    Lua("loader:OnDestroy()");
    Steps(20);
    EXPECT_EQ(loader->transform()->childCount(), 0);
}

TEST_F(ViewTest, ALoaderTakesACopyThatIsReady)
{
    Offer({Box()});
    // The first call sets the limit to 2. Asking again with 5 does not raise it, as the count is
    // still 2 ten frames after it was reached.
    Lua("native.PreCreateCachePool.CreateCachePool('box.prefab', 2)"
        "native.PreCreateCachePool.CreateCachePool('box.prefab', 5)"
        "native.PreCreateCachePool.CreateCachePool('', 5)");
    EXPECT_EQ(PreCreateCachePool::TryGetGameObject("box.prefab"), nullptr) << "the template is not there yet";
    auto* pool = Scenes::FindComponent<PreCreateCachePool>();
    WaitUntil([&] { return pool->currentCount == 2; });
    Steps(10);
    EXPECT_EQ(pool->currentCount, 2);
    Transform* oldest = pool->transform()->GetChild(0);
    EXPECT_EQ(oldest->position(), Vector3(5000));

    Ref<XLoader> loader = MakeLoader();
    // The loader is moved away from the origin so that a copy which kept its parked place, or was
    // put at the world's origin, would show a local position other than zero.
    loader->transform()->setPosition({1, 2, 3});
    loader->StartLoad();
    WaitUntil([&] { return loader->render != nullptr; });
    EXPECT_EQ(loader->render->transform(), oldest);
    EXPECT_EQ(oldest->parent(), loader->transform());
    EXPECT_EQ(oldest->localPosition(), c_zero);
    EXPECT_EQ(oldest->localScale(), c_one);
    Steps(4);
    EXPECT_EQ(pool->transform()->childCount(), 2) << "filled up again";
}

TEST_F(ViewTest, PoolsFillSlowlyUpToTheirLimit)
{
    Offer({Box()});
    PreCreateCachePool::CreateCachePool("box.prefab", 800);
    auto* pool = Scenes::FindComponent<PreCreateCachePool>();
    WaitUntil([&] { return pool->currentCount == 1; });
    // Thirty steps take the count from 1 to 11, so one copy is made every three frames. Another
    // 1600 steps would add about 533 and pass 500, so it is the upper limit that stops it there,
    // not the time.
    Steps(30);
    EXPECT_EQ(pool->currentCount, 11);
    Steps(1600);
    EXPECT_EQ(pool->currentCount, 500);
}
} // namespace

/*
 * Packs small contents into bundles in memory or in a scratch folder, opens them, and checks what
 * loading, unloading, referring and refusing do. Loads at once return their object directly, while
 * requests end during a later Step(), so the tests step frames before they look at a result. Two
 * asset kinds registered here let tests count decodes and make an asset fail on demand. The flag
 * for failing, the decode counters, the built-in resources and the threading mode of LocalRead are
 * global, so a test that changes one must leave it fit for the next or rely on TearDown.
 */
#include "engine/assets/Bundle.h"

#include "engine/assets/AssetKinds.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/OrphanedAssets.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/io/LocalRead.h"
#include "engine/io/Threads.h"
#include "tests/engine/assets/Samples.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

#include <sys/resource.h>

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

/// Where assets of the kind ".sketch" were decoded, and how many of those are still held.
std::atomic<int> s_decodedBeside, s_decodedHere, s_held;

// Add runs while the program's static objects are initialised, so the kind is known before any
// test starts. The constant exists only to have that call made.
const bool s_sketches =
    AssetKinds::Add({.extensions = {".sketch"},
                     .gives = {&ClassOf<TextAsset>},
                     .read = [](AssetFile) -> AssetMaker
                     {
                         // Reading is split in two: this part decodes and may run on any thread,
                         // hence the atomic counters, and the maker it returns creates the objects
                         // later.
                         ++(MainThread::IsCurrent() ? s_decodedHere : s_decodedBeside);
                         ++s_held;
                         // A shared_ptr built with a deleter calls it even for a null pointer, so
                         // this is a pure counter. The maker captures it, and s_held falls again
                         // only when the last copy of that maker is gone.
                         const std::shared_ptr<void> decoded(nullptr, [](void*) { --s_held; });
                         return [decoded](AssetObjects& made) { made.push_back(New<TextAsset>()); };
                     }});

bool s_hasFlaw = false; ///< of assets of the kind ".flaw"

// The throw sits in the maker and not in the read, so the failure comes while the object is made.
// The flag is looked at each time a maker runs, which lets a test pack a good asset and make it
// fail afterwards.
const bool s_flaws = AssetKinds::Add({.extensions = {".flaw"},
                                      .gives = {&ClassOf<TextAsset>},
                                      .read = [](AssetFile) -> AssetMaker
                                      {
                                          return [](AssetObjects& made)
                                          {
                                              if (s_hasFlaw)
                                                  throw std::runtime_error("a flaw");
                                              made.push_back(New<TextAsset>());
                                          };
                                      }});

struct BundleTest : FrameTest
{
    // Both settings are global and would leak into the next test. The built-in bundle is let go
    // before the base class tears down what it set up.
    void TearDown() override
    {
        s_hasFlaw = false;
        Resources::Use(nullptr);
        FrameTest::TearDown();
    }

    ScratchFolder folder;
};

// A name matches in full or without its last extension, whatever its case. "game.config" therefore
// finds game.config.lua and not game.config.launcher.lua, and "game" finds nothing because the
// start of a name is not enough.
TEST_F(BundleTest, NamesIgnoreCaseAndTheLastExtension)
{
    Ref<Bundle> bundle = OpenBundle({{"GUI_Login_View.prefab", "{}"},
                                     {"SportLibrary.asset", R"({"type": "Catalogue"})"},
                                     {"game.config.launcher.lua", "return 1"},
                                     {"game.config.lua", "return 2"},
                                     {"twin.txt", "text"},
                                     {"Twin.prefab", "{}"},
                                     {"twin.txt.bytes", "raw"}});
    // The list of names is in lower case, while a loaded object keeps the case in which its file
    // was written.
    EXPECT_EQ(bundle->names()[0], "gui_login_view.prefab");
    // Each case gives the name asked for, the class asked for and the name of the object found, or
    // null for none. The class decides between equal names: "twin" is the text as an Object but
    // the prefab as a SceneObject. A full match goes first: "twin.txt" gives the object "twin",
    // not the one from twin.txt.bytes, which would be called "twin.txt".
    const std::tuple<const char*, const Class&, const char*> cases[] = {
        {"GUI_Login_View.prefab", ClassOf<SceneObject>(), "GUI_Login_View"},
        {"gui_login_view", ClassOf<Object>(), "GUI_Login_View"},
        {"SportLibrary", ClassOf<Catalogue>(), "SportLibrary"},
        {"GAME.config.launcher", ClassOf<TextAsset>(), "game.config.launcher"},
        {"game.config", ClassOf<TextAsset>(), "game.config"},
        {"twin", ClassOf<Object>(), "twin"},
        {"twin", ClassOf<SceneObject>(), "Twin"},
        {"twin.txt", ClassOf<Object>(), "twin"},
        {"game", ClassOf<Object>(), nullptr},
        {"", ClassOf<Object>(), nullptr},
        {"SportLibrary", ClassOf<TextAsset>(), nullptr},
        {"GUI_Login_View.png", ClassOf<Object>(), nullptr},
    };
    for (const auto& [name, kind, found] : cases)
    {
        Object* object = bundle->Load(name, kind);
        EXPECT_EQ(bundle->Contains(name, kind), found != nullptr) << name;
        EXPECT_STREQ(object ? object->name().c_str() : nullptr, found) << name;
    }
    EXPECT_EQ(bundle->Load<TextAsset>("game.config")->bytes(), "return 2");
    // The four texts are the two .lua files, twin.txt and twin.txt.bytes.
    EXPECT_EQ(bundle->LoadAll(ClassOf<TextAsset>()).size(), 4u);
}

TEST_F(BundleTest, TextsAreBytesAndUtf8)
{
    // The length is given because the text holds a zero byte, at which a plain literal would end:
    // 3 bytes of byte order mark, 2 for "gr", 4 for the two umlaut letters, the zero and "!" make
    // 11. bytes() keeps them all, text() drops the mark, so Lua sees a length of 11 and a text
    // starting with "gr".
    std::string raw("\xEF\xBB\xBFgr\xC3\xBC\xC3\x9F\0!", 11);
    Ref<Bundle> bundle = OpenBundle({{"a.txt", raw}});
    auto* text = bundle->Load<TextAsset>("a");
    EXPECT_EQ(text->bytes(), raw);
    EXPECT_EQ(text->text(), std::string_view(raw).substr(3));
    LuaState::Set("asset", Ref<TextAsset>(text));
    EXPECT_EQ(Lua("return #asset.bytes .. asset.text:sub(1, 2)"), "11gr");
}

TEST_F(BundleTest, EqualContentGivesEqualBytes)
{
    // The first text alone has 10,000 bytes, so a bundle below 500 shows that contents are packed.
    // The bundle's path goes into the bytes too, which is why x and y differ although their files
    // are the same.
    std::vector<ContentFile> files = {{"a.txt", std::string(10'000, 'a')},
                                      {"b.catalogue", R"({"count": 1})"}};
    std::string bytes = BundleBytes(files, "01/x.asset");
    EXPECT_EQ(bytes, BundleBytes(files, "01/x.asset"));
    EXPECT_LT(bytes.size(), 500u);
    EXPECT_TRUE(bytes.starts_with(Bundle::c_signature));
    EXPECT_EQ(Bundle::c_signature.size(), 7u);
    EXPECT_NE(bytes, BundleBytes(files, "01/y.asset"));
}

// The checksum passed to Open is compared with that of the file, and a file that is intact but not
// the expected one is refused. Without that argument only the bundle's own checks apply.
TEST_F(BundleTest, AFileOpensOnlyWithItsOwnChecksum)
{
    std::string bytes = BundleBytes({{"a.txt", "one"}});
    ASSERT_TRUE(Files::Write(folder / "a", bytes));
    EXPECT_TRUE(Bundle::Open(folder / "a"));
    EXPECT_TRUE(Bundle::Open(folder / "a", BundleWriter::Checksum(bytes)));
    EXPECT_THAT(Bundle::Open(folder / "a", BundleWriter::Checksum(bytes) + 1).error(),
                HasSubstr("not the expected one"));

    // Each damage of the header or the index is found; one in an asset costs that asset alone.
    for (std::size_t at = 0; at < bytes.size(); ++at)
    {
        // One flipped bit is enough to make the byte differ, whatever it held.
        std::string damaged = bytes;
        damaged[at] ^= 1;
        ASSERT_TRUE(Files::Write(folder / "b", damaged));
        // The signature takes bytes 0 to 6. Damage in the four bytes after it, 7 to 10, leaves the
        // expected checksum matching; damage anywhere else makes it fail.
        EXPECT_EQ(bool(Bundle::Open(folder / "b", BundleWriter::Checksum(bytes))), at >= 7 && at < 11) << at;
        // With no expected checksum, damage inside an asset is noticed only when that asset is
        // loaded: the bundle opens, Load gives null and a message is logged. TakeLog removes that
        // message so that it does not stay in the log for the next round.
        auto opened = Bundle::OpenBytes(damaged);
        if (opened && at >= 11)
        {
            EXPECT_FALSE((*opened)->Load("a")) << at;
            TakeLog("it is damaged");
        }
        // Cuts the bundle to every shorter length, from empty to one byte missing.
        EXPECT_FALSE(Bundle::OpenBytes(bytes.substr(0, at))) << at;
    }
    EXPECT_THAT(Bundle::Open(folder / "missing").error(), HasSubstr("missing cannot be opened"));
    EXPECT_FALSE(Bundle::Open(folder.path()));
}

TEST_F(BundleTest, MoreMayBeOpenThanAProcessHasFilesAtItsStart)
{
    ASSERT_TRUE(Files::Write(folder / "a", BundleBytes({{"a.txt", "one"}})));
    // Only the soft limit is lowered, to 100, so the process may still raise it again up to the
    // hard one. All 200 bundles stay in the vector and are thus open at the same time.
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = 100;
    setrlimit(RLIMIT_NOFILE, &limit);
    std::vector<Result<Ref<Bundle>>> bundles;
    while (bundles.size() < 200)
        ASSERT_TRUE(bundles.emplace_back(Bundle::Open(folder / "a"))) << bundles.size();
}

// An open bundle goes on giving the content it was opened with, even after its path has been
// written anew and then deleted. Nothing is loaded before the deletion, so the loads cannot have
// been answered from objects made earlier.
TEST_F(BundleTest, AnOpenFileMayBeReplacedAndOpenedAgain)
{
    ASSERT_TRUE(Files::Write(folder / "a", BundleBytes({{"a.txt", "one"}})));
    Ref<Bundle> first = *Bundle::Open(folder / "a");
    Ref<Bundle> twin = *Bundle::Open(folder / "a");
    ASSERT_TRUE(Files::Write(folder / "a", BundleBytes({{"a.txt", "two"}})));
    Ref<Bundle> second = *Bundle::Open(folder / "a");
    ASSERT_TRUE(Files::Delete(folder / "a"));
    EXPECT_EQ(first->Load<TextAsset>("a")->text(), "one");
    EXPECT_EQ(second->Load<TextAsset>("a")->text(), "two");
    // Two openings of the same file are two bundles, each with its own objects.
    EXPECT_NE(first->Load("a"), twin->Load("a"));
}

// A bundle remembers the object it made for an asset, and every spelling of the name and either
// way of loading leads to it. Once that object is destroyed, the next load must notice and make a
// new one; this is checked for a load at once and then for a request.
TEST_F(BundleTest, EveryLoadGivesTheSameObjectUntilItIsReleased)
{
    Ref<Bundle> bundle = OpenBundle({{"a.txt", "text"}, {"b.prefab", "{}"}});
    Ref<Object> first = bundle->Load("a");
    EXPECT_EQ(bundle->Load("a.txt", ClassOf<TextAsset>()), first);
    Ref<AssetRequest> request = bundle->LoadAsync("a");
    Step();
    EXPECT_EQ(request->asset(), first);

    // The Ref still exists but tests false as soon as its object is destroyed.
    DestroyNow(first);
    EXPECT_FALSE(first);
    ASSERT_TRUE(bundle->Load("a"));
    EXPECT_EQ(bundle->Load<TextAsset>("a")->text(), "text");
    DestroyNow(bundle->Load("a"));
    request = bundle->LoadAsync("a");
    Step();
    EXPECT_TRUE(request->asset());
}

TEST_F(BundleTest, UnloadingEndsTheObjectsOrKeepsThem)
{
    // With true the loaded objects end with the bundle, with false they live on. Either way the
    // bundle gives nothing more, and copies made by Instantiate stay whole.
    for (bool withObjects : {true, false})
    {
        Ref<Bundle> bundle =
            OpenBundle({{"a.txt", "text"}, {"b.prefab", R"({"children": [{"name": "c"}]})"}});
        Ref<TextAsset> text = bundle->Load<TextAsset>("a");
        Ref<SceneObject> figure = bundle->Load<SceneObject>("b");
        Ref<SceneObject> copy = Instantiate(figure);
        // This request is begun before the bundle is unloaded and looked at after it. It must
        // still end, without an asset, or whoever waits for it would wait forever.
        Ref<AssetRequest> request = bundle->LoadAsync("a");
        LuaState::Set("bundle", bundle);
        Lua("names = bundle.names");
        bundle->Unload(withObjects);
        EXPECT_EQ(Lua("return names.Count"), "2") << "a list that a script keeps";
        EXPECT_EQ(bool(text), !withObjects);
        EXPECT_EQ(bool(figure), !withObjects);
        EXPECT_TRUE(copy->transform()->Find("c"));
        Step();
        EXPECT_TRUE(request->done());
        EXPECT_FALSE(request->asset());
        EXPECT_FALSE(bundle->Load("a"));
        EXPECT_FALSE(bundle->isOpen());
        EXPECT_TRUE(bundle->names().empty());
    }
}

// The prefabs a and b refer to each other, c refers to d, and d refers to a. Counting references
// alone would never free a and b, so OrphanedAssets::Sweep has to find out what is still reached
// from outside.
TEST_F(BundleTest, WhatOnlyRefersToItselfDoesNotStay)
{
    Ref<Bundle> bundle = OpenBundle(
        {{"a.prefab", R"({"components": [{"type": "Signpost", "fields": {
              "target": {"ref": ""}, "all": [{"asset": "b.prefab"}]}}]})"},
         {"b.prefab",
          R"({"components": [{"type": "Signpost", "fields": {"target": {"asset": "a.prefab"}}}]})"},
         {"c.catalogue", R"({"other": {"asset": "d.catalogue"}})"},
         {"d.catalogue", R"({"figure": {"asset": "a.prefab"}})"}});
    Ref<Catalogue> held = bundle->Load<Catalogue>("d");
    // Weak pointers watch the objects without keeping them; only d is held by the test.
    Weak<Object> figure = bundle->Load("a"), other = bundle->Load("b"), unused = bundle->Load("c");
    // Nothing refers to c except the bundle, so it ends right here, without a sweep. The pair a
    // and b survives the first sweep because the held d leads to a, and a to b.
    bundle->Unload(false);
    EXPECT_FALSE(unused);
    OrphanedAssets::Sweep();
    EXPECT_TRUE(figure && other) << "still referred to";
    EXPECT_EQ(held->figure, figure.get());
    // Letting go of d leaves a and b holding only each other. They stay until the second sweep.
    held = nullptr;
    EXPECT_TRUE(figure);
    OrphanedAssets::Sweep();
    EXPECT_FALSE(figure || other);
}

// A request never ends inside the call that starts it, so a handler added right after that call
// cannot be too late. This also holds for requests begun in a handler: they end in the next Step,
// not in the one that is running.
TEST_F(BundleTest, NothingIsOverInsideTheCallThatBeganIt)
{
    std::string bytes = BundleBytes({{"a.txt", "text"}});
    Ref<BundleRequest> open = Bundle::OpenBytesAsync(bytes);
    std::string order;
    open->onDone.Add(
        [&](BundleRequest* opened)
        {
            order += "open ";
            // Both Refs go out of scope with this handler, yet the requests run on to their own
            // handlers. The one for a missing asset ends as well, with a null asset.
            Ref<AssetRequest> load = opened->bundle()->LoadAsync("a");
            Ref<AssetRequest> missing = opened->bundle()->LoadAsync("nothing");
            EXPECT_FALSE(load->done() || missing->done());
            load->onDone.Add([&](AssetRequest* done) { order += done->asset()->name(); });
            missing->onDone.Add([&](AssetRequest* done) { order += done->asset() ? "?" : " none"; });
        });
    EXPECT_FALSE(open->done());
    Step();
    EXPECT_EQ(order, "open ");
    Step();
    EXPECT_EQ(order, "open a none");

    // A failed opening is reported through the request too: it is done, has no bundle, and its
    // error names the path.
    open = Bundle::OpenAsync("nowhere");
    Step();
    EXPECT_TRUE(open->done());
    EXPECT_FALSE(open->bundle());
    EXPECT_THAT(open->error(), HasSubstr("nowhere"));
}

// While the read for the request is held, a load at once gets past it and makes the object. When
// the held read comes through, the request must take that object and not make a second one.
TEST_F(BundleTest, ALoadThatIsHeldBackMeetsOtherLoads)
{
    Ref<Bundle> bundle = OpenBundle({{"a.txt", "text"}}, "slow");
    LocalRead::Hold("slow/a");
    Ref<AssetRequest> request = bundle->LoadAsync("a");
    Steps(3);
    EXPECT_FALSE(request->done());
    Ref<Object> now = bundle->Load("a");
    LocalRead::LetGo();
    Step();
    EXPECT_EQ(request->asset(), now);
}

TEST_F(BundleTest, LoadsInTheBackgroundAndAtOnceGiveTheSameObjects)
{
    // Each record refers to the one 7 places on, so 95 leads to 2. As 7 and 100 share no factor,
    // the references form a single ring through all 100 records, and the loads keep meeting each
    // other's work.
    std::vector<ContentFile> files;
    for (int i = 0; i < 100; ++i)
        files.push_back({std::to_string(i) + ".catalogue",
                         R"({"other": {"asset": ")" + std::to_string((i + 7) % 100) + R"(.catalogue"}})"});
    Ref<Bundle> bundle = OpenBundle(files);
    LocalRead::SetDeterministic(false); // real threads, as in play
    std::vector<Ref<AssetRequest>> requests;
    for (int i = 0; i < 100; ++i)
    {
        requests.push_back(bundle->LoadAsync(std::to_string(i)));
        // Every third round also loads at once from the other end, 99 for i = 0 and 96 for i = 3,
        // so some records are asked for both ways. The Step in every tenth round lets requests end
        // amid the others.
        if (i % 3 == 0)
            bundle->Load(std::to_string(99 - i));
        if (i % 10 == 0)
            Step();
    }
    LocalRead::SetDeterministic(true);
    for (const Ref<AssetRequest>& request : requests)
        while (!request->done())
        {
            // Results come from other threads, so a fixed number of steps would not do. Waiting
            // for a post before each Step keeps the loop from spinning.
            MainThread::WaitForPost(std::chrono::milliseconds(100));
            Step();
        }
    for (int i = 0; i < 100; ++i)
    {
        ASSERT_TRUE(requests[i]->asset()) << i;
        EXPECT_EQ(requests[i]->asset(), bundle->Load(std::to_string(i)));
        // However many loads met at a record, it was read once, and references lead to the very
        // objects the requests gave.
        EXPECT_EQ(static_cast<Catalogue*>(requests[i]->asset())->read, 1);
        EXPECT_EQ(static_cast<Catalogue*>(requests[i]->asset())->other, requests[(i + 7) % 100]->asset());
    }
}

TEST_F(BundleTest, WhatAScenesAssetsHoldIsDecodedOnceAndBesideTheGame)
{
    // Gives a scene object whose Signpost refers to the asset, so that loading a scene needs that
    // asset as well.
    const auto sign = [](const char* asset)
    {
        return std::string(R"({"components": [{"type": "Signpost", "fields": {"anything": {"asset": ")") +
               asset + R"("}}}]})";
    };
    BundleWriter writer;
    for (const char* name : {"sky", "sea", "hill"})
        writer.Add("art", std::string(name) + ".sketch", std::string(name));
    writer.Add("places", "shore.scene",
               R"({"objects": [)" + sign("sky.sketch") + ',' + sign("sea.sketch") + "]}");
    writer.Add("places", "peak.scene",
               R"({"objects": [)" + sign("sky.sketch") + ',' + sign("hill.sketch") + "]}");
    const std::string artBytes = *writer.Write("art"), placeBytes = *writer.Write("places");
    Ref<Bundle> art = *Bundle::OpenBytes(artBytes), places = *Bundle::OpenBytes(placeBytes);
    // Other tests may have counted here before. s_held is not reset, for it has to return to 0 by
    // itself.
    s_decodedBeside = s_decodedHere = 0;

    // Two at once share what both show.
    LocalRead::SetDeterministic(false);
    // Starts all loads before it waits for the first, so that they overlap, and returns the last
    // one.
    const auto load = [this](std::vector<const char*> names)
    {
        std::vector<Ref<SceneOperation>> loads;
        for (const char* name : names)
            loads.push_back(Scenes::Load(name, true));
        for (const Ref<SceneOperation>& one : loads)
            while (!one->done())
            {
                MainThread::WaitForPost(std::chrono::milliseconds(100));
                Step();
            }
        return loads.back();
    };
    load({"shore", "peak"});
    EXPECT_EQ(s_decodedHere, 0);
    // The two scenes show four pictures, but both show sky, so 3 decodes are enough: sky, sea and
    // hill. None may fall on the main thread, where it would hold up a frame.
    EXPECT_EQ(s_decodedBeside, 3);
    EXPECT_EQ(s_held, 0) << "nothing of it is kept";
    for (const char* root : {"shore", "peak"})
        for (const Ref<SceneObject>& object : Scenes::Find(root)->rootObjects())
            EXPECT_TRUE(object->GetComponent<Signpost>()->anything) << root;

    // The scene's own file is still loaded when its pictures have gone.
    art->Unload(true);
    // Only the pictures are opened afresh. Loading shore again decodes sky and sea, which takes
    // the count from 3 to 5.
    art = *Bundle::OpenBytes(artBytes);
    load({"shore"});
    EXPECT_EQ(s_decodedHere, 0);
    EXPECT_EQ(s_decodedBeside, 5);

    // One that is given up keeps nothing either.
    art->Unload(true);
    art = *Bundle::OpenBytes(artBytes);
    // The bundle with the scene is unloaded before any Step, so the load cannot succeed. It still
    // has to end, without a scene, and release whatever was decoded for it.
    Ref<SceneOperation> lost = Scenes::Load("peak", true);
    places->Unload(true);
    while (!lost->done())
    {
        MainThread::WaitForPost(std::chrono::milliseconds(100));
        Step();
    }
    LocalRead::SetDeterministic(true);
    EXPECT_FALSE(lost->scene());
    EXPECT_EQ(s_held, 0);
}

TEST_F(BundleTest, WhatCannotBeMadeIsToldOnce)
{
    Ref<Bundle> bundle = OpenBundle({{"a.flaw", ""}});
    // Set only after the bundle is made, because BundleWriter makes the assets it packs and would
    // refuse this one.
    s_hasFlaw = true;
    const Ref<AssetRequest> request = bundle->LoadAsync("a");
    Step();
    EXPECT_TRUE(request->done());
    EXPECT_FALSE(request->asset());
    TakeLog("a flaw");
    // TakeLog has taken one message away; a second one would still be found here.
    EXPECT_THAT(log(), testing::Not(testing::Contains(HasSubstr("a flaw"))));
}

// The bundles refer to each other: shop and post in "one" need stock and far in "two", and stock
// refers back to shop. A name in a reference follows the same rules as in Load, so "Stock" finds
// stock.catalogue.
TEST_F(BundleTest, AssetsReferToOthersAcrossBundles)
{
    BundleWriter writer;
    writer.Add("one", "shop.catalogue", std::string(R"({"title": "shop", "other": {"asset": "Stock"}})"));
    writer.Add("one", "post.prefab", std::string(R"({"components": [{"type": "Signpost", "fields": {
        "catalogue": {"asset": "shop.catalogue"}, "next": {"asset": "post.prefab"},
        "anchor": {"asset": "post.prefab"},
        "target": {"asset": "far.prefab"}}}]})"));
    writer.Add("two", "stock.catalogue",
               std::string(R"({"title": "stock", "other": {"asset": "shop.catalogue"}})"));
    writer.Add("two", "far.prefab", std::string("{}"));
    Result<std::string> one = writer.Write("one"), two = writer.Write("two");
    ASSERT_TRUE(one && two) << one.error() << two.error();
    // Two files of "one" refer to "two", but it is listed once.
    EXPECT_THAT(writer.written("one").referred, ElementsAre("two"));

    // Which file a bundle lies in does not matter, its own path does.
    Ref<Bundle> first = *Bundle::OpenBytes(*one), second = *Bundle::OpenBytes(*two);
    // Runs once with a load at once and once with a request. Both bundles are unloaded and opened
    // again after each round, so that the second does not find the objects of the first.
    for (bool isAsync : {false, true})
    {
        Ref<AssetRequest> request = isAsync ? first->LoadAsync("post") : nullptr;
        if (isAsync)
            Step();
        auto* post = static_cast<SceneObject*>(isAsync ? request->asset() : first->Load("post"))
                         ->GetComponent<Signpost>();
        // The same reference to post.prefab gives what the field's type asks for: the Signpost for
        // next, the transform for anchor. A SceneObject field such as target gets the object
        // itself.
        EXPECT_EQ(post->next, post);
        EXPECT_EQ(post->anchor, post->transform());
        EXPECT_EQ(post->target, second->Load("far"));
        ASSERT_TRUE(post->catalogue && post->catalogue->other);
        EXPECT_EQ(post->catalogue->other->title, "stock");
        EXPECT_EQ(post->catalogue->other->other, post->catalogue) << "they may refer to each other";
        EXPECT_EQ(post->catalogue->read, 1);
        first->Unload(true);
        second->Unload(true);
        first = *Bundle::OpenBytes(*one);
        second = *Bundle::OpenBytes(*two);
    }
    // With "two" closed, loading shop still works, but its reference stays null and a message
    // names it. The shop is not loaded yet at this point, as "one" was reopened at the end of the
    // loop.
    second->Unload(true);
    EXPECT_FALSE(first->Load<Catalogue>("shop")->other);
    TakeLog("Nothing open has the Catalogue {\"asset\":\"Stock\"}");
}

TEST_F(BundleTest, LiveObjectsCanBePacked)
{
    auto shop = New<Catalogue>();
    shop->title = "live";
    SceneObject* object = SceneObject::Make("whatever");
    SceneObject::Make("Lamp", object->transform());
    auto* post = object->AddComponent<Signpost>();
    post->catalogue = shop;
    post->anchor = object->transform()->GetChild(0);

    BundleWriter writer;
    // The name given here replaces the object's own, so "whatever" comes back as "Post". The
    // record is packed beside it so that the reference from the Signpost can be written as one to
    // an asset of the bundle.
    writer.Add("live", "Post.prefab", Ref<Object>(object));
    writer.Add("live", "shop.asset", Ref<Object>(shop));
    Result<std::string> bytes = writer.Write("live");
    ASSERT_TRUE(bytes) << bytes.error();
    Ref<Bundle> bundle = *Bundle::OpenBytes(*bytes);
    auto* loaded = bundle->Load<SceneObject>("post");
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->name(), "Post");
    EXPECT_EQ(loaded->GetComponent<Signpost>()->catalogue, bundle->Load("shop"));
    EXPECT_EQ(loaded->GetComponent<Signpost>()->anchor->name(), "Lamp");
    EXPECT_EQ(bundle->Load<Catalogue>("shop")->title, "live");
}

TEST_F(BundleTest, FaultyContentIsRefusedWithFileAndPlace)
{
    // Each case is one file and a part of the error expected for it. The text says where the fault
    // lies: bundle and file, then the path of the object, the component and the field, as in
    // "b/a.prefab: a/B Signpost.mask". Faults in fields come sorted by name and not in the order
    // of the file, so colour stands before mask.
    const std::tuple<ContentFile, const char*> cases[] = {
        {{"a.prefab", R"({"components": [{"type": "Nothing"}]})"},
         "b/a.prefab: a: there is no component \"Nothing\""},
        {{"a.prefab", R"({"components": [{"type": "Signpost", "fields": {"colour": 1}}]})"},
         "b/a.prefab: a Signpost.colour: Signpost has no such field"},
        {{"a.prefab",
          R"({"children": [{"name": "B", "components": [{"type": "Signpost", "fields": {"mask": 1.5}}]}]})"},
         "b/a.prefab: a/B Signpost.mask: the number 1.5 does not fit"},
        {{"a.prefab", R"({"components": [{"type": "Signpost", "fields": {"target": {"ref": "B"}}}]})"},
         "a Signpost.target: \"ref\" \"B\" leads to no SceneObject"},
        {{"a.prefab",
          R"({"components": [{"type": "Signpost", "fields": {"catalogue": {"asset": "x.txt"}}}]})"},
         "a Signpost.catalogue: there is no Catalogue \"x.txt\""},
        {{"a.prefab", R"({"components": [{"type": "Signpost", "fields": {"target": {"builtin": "x"}}}]})"},
         "a Signpost.target: there is no SceneObject \"x\""},
        {{"a.prefab", R"({"components": [{"type": "Signpost", "fields": {"onTurn": [
              {"target": {"ref": ""}, "operation": "Fly"}]}}]})"},
         "a Signpost.onTurn[0]: SceneObject has no operation \"Fly\""},
        {{"a.prefab", R"({"colour": 1})"}, "b/a.prefab: a: \"colour\" has no meaning here"},
        {{"a.prefab", R"({"layer": "Sea"})"}, "a: there is no layer \"Sea\""},
        {{"a.catalogue", R"({"prices": [{"silver": 1}]})"},
         "b/a.catalogue: prices[0].silver: Price has no such field"},
        {{"a.catalogue", "{", ""}, "parse error"},
        {{"a.asset", R"({"type": "Nothing"})"}, "b/a.asset: there is no type \"Nothing\""},
        {{"a.asset", R"({"type": "Signpost"})"}, "Signpost is no record that can stand on its own"},
        {{"a.scene", "{}"}, "b/x.txt: a bundle of scenes holds no other assets"},
        {{"a.xyz", ""}, "b/a.xyz: no asset has such an extension"},
        {{"a.txt", "", "{}"}, "b/a.txt: this kind has no settings beside it"},
        {{"game.valley.lua", "local a\nlocal b = = 1"},
         "b/game.valley.lua: game.valley:2: unexpected symbol near '='"},
        // All faults of a file come together.
        {{"a.prefab", R"({"tag": 5, "components": [{"type": "Nothing"},
              {"type": "Signpost", "fields": {"mask": 1.5, "old_mask": 1, "colour": 1, "m_label": 5}}]})"},
         "b/a.prefab: a.tag: a text expected, got number\n"
         "b/a.prefab: a: there is no component \"Nothing\"\n"
         "b/a.prefab: a Signpost.colour: Signpost has no such field\n"
         "b/a.prefab: a Signpost.m_label: a text expected, got number\n"
         "b/a.prefab: a Signpost.mask: the number 1.5 does not fit"},
        {{"X.TXT", ""}, "b/X.TXT: another file has this name"},
        {{"a.flaw", ""}, "b/a.flaw: a flaw"},
        {{"a.prefab", R"({"children": [{"name": "B", "template": {"asset": "a.prefab"}}]})"},
         "b/a.prefab: a/B: the template \"a.prefab\" contains itself"},
    };
    s_hasFlaw = true;
    for (const auto& [file, fault] : cases)
    {
        // A fresh writer for each case keeps faults apart. The x.txt beside the file is needed by
        // several cases: it is the wrong class for a Catalogue, may not lie with a scene, and has
        // the same name as X.TXT.
        BundleWriter writer;
        writer.Add("b", "x.txt", std::string());
        writer.Add("b", file.name, file.content, file.settings);
        EXPECT_THAT(writer.Write("b").error(), HasSubstr(fault));
    }
}

// Folders are part of a name, so the file name alone finds nothing, while case and extension are
// as free as in other bundles. The object itself is named after the last part only.
TEST_F(BundleTest, BuiltInResourcesKeepTheirFolders)
{
    Resources::Use(OpenBundle({{"SimpleShadow/SimpleShadow_Mesh.prefab", R"({"tag": "shadow"})"}}));
    EXPECT_EQ(Resources::Load<SceneObject>("SimpleShadow/SimpleShadow_Mesh")->tag, "shadow");
    EXPECT_EQ(Resources::Load("simpleshadow/simpleshadow_mesh.prefab")->name(), "SimpleShadow_Mesh");
    EXPECT_FALSE(Resources::Load("SimpleShadow_Mesh"));
    Ref<AssetRequest> request = Resources::LoadAsync("SimpleShadow/SimpleShadow_Mesh");
    Step();
    EXPECT_TRUE(request->asset());

    // A "builtin" reference is looked up in the resources in use, and already checked when the
    // bundle is written. Resources::Use must therefore come before this.
    Ref<Bundle> bundle = OpenBundle({{"a.prefab", R"({"components": [{"type": "Signpost",
        "fields": {"target": {"builtin": "SimpleShadow/SimpleShadow_Mesh"}}}]})"}});
    EXPECT_EQ(bundle->Load<SceneObject>("a")->GetComponent<Signpost>()->target->tag, "shadow");
}
} // namespace

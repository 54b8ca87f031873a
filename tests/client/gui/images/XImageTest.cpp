/*
 * Most of these tests follow an XImage from a request to the sprite it shows, whether that comes
 * by asset name, from its own list, from a script or from an address. Widths tell the sprites
 * apart: red.png is 32 wide, blue.png 8, and a downloaded face 20. Between request and arrival the
 * image takes a transparent colour and later gets its own back, and the asset cache must hold one
 * reference for each image and none afterwards. Requests may overlap, fail or meet a hidden page,
 * and the last wish has to win. The rest covers hits, sliced fills, masks, shared materials and
 * package files.
 */
#include "client/gui/images/XImage.h"

#include "client/assets/AssetCache.h"
#include "client/assets/XShader.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/XImageFile.h"
#include "client/gui/images/XImageSequence.h"
#include "engine/physics/PolygonCollider2D.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectMask.h"
#include "tests/client/gui/PicturesFixture.h"

using AssetManagement::AssetCache;
using testing::ElementsAre;
using namespace XGUI;

class XImageTest : public PicturesTest
{
protected:
    /// An image whose content fields are these.
    XImage& FromContent(const std::string& fields)
    {
        // The fields are read as content is, which reaches settings such as m_ErrorSprite that the
        // tests do not set from code.
        SceneObject* object = ObjectFromJson(
            R"({"components": [{"type": "RectTransform"}, {"type": "XGUI::XImage", "fields": )" + fields +
            "}]}");
        object->transform()->SetParent(canvas->transform(), false);
        return *object->GetComponent<XImage>();
    }
    // Returns only after the load is over, so the caller starts with a visible sprite.
    XImage& Showing(const std::string& name)
    {
        XImage& image = Add<XImage>("image");
        image.setSpriteAssetName(name);
        WaitUntil([&] { return image.sprite() != nullptr; });
        return image;
    }
};

TEST_F(XImageTest, TheSpriteComesByNameAndIsGivenBack)
{
    XImage& image = Add<XImage>("image");
    int completed = 0;
    image.onComplete = [&] { ++completed; };
    image.setColor({0, 1, 0, 1});
    image.setSpriteAssetName("red.png");
    // Asking for the same name again while it loads must not start a second load: onComplete runs
    // once and the cache counts one reference.
    image.setSpriteAssetName("red.png");
    // The green set above is kept aside while nothing is there to show, and returns with the
    // sprite.
    EXPECT_EQ(image.color(), XImage::s_DefulatColor);
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_EQ(image.rectTransform()->size(), Vector2(32, 16));
    EXPECT_EQ(image.color(), (Color{0, 1, 0, 1}));
    EXPECT_EQ(AssetCache::AllRawObjectMap().at(image.sprite()->id())->m_ReferenceCount, 1);

    // Enabled again, it shows the cached one at once, and still holds one reference.
    image.sceneObject()->SetActive(false);
    image.sceneObject()->SetActive(true);
    EXPECT_EQ(completed, 2);
    EXPECT_EQ(AssetCache::AllRawObjectMap().at(image.sprite()->id())->m_ReferenceCount, 1);

    // Without clearing, the old sprite bridges the load, and red is released only once blue has
    // taken its place.
    image.changeClearOld = false;
    image.setSpriteAssetName("blue.png");
    EXPECT_TRUE(image.sprite()); // until the new one is there
    WaitUntil([&] { return completed == 3; });
    EXPECT_EQ(image.sprite()->rect().width, 8);
    EXPECT_FALSE(AssetCache::ContainsRawObject("red.png"));

    // An empty name takes effect at once: the colour is hidden and the sprite released, but
    // nothing was loaded, so onComplete stays at 3.
    image.setSpriteAssetName("");
    EXPECT_EQ(image.color(), XImage::s_DefulatColor);
    EXPECT_FALSE(AssetCache::ContainsRawObject("blue.png"));
    EXPECT_EQ(completed, 3);
}

TEST_F(XImageTest, AnInactiveImageLoadsWhenItIsEnabled)
{
    XImage& image = Add<XImage>("image");
    image.sceneObject()->SetActive(false);
    image.setSpriteAssetName("red.png");
    Steps(20);
    image.sceneObject()->SetActive(true);
    // Enabling starts the load and this ends it within the same frame, so no sprite may turn up in
    // the 20 frames that follow.
    image.sceneObject()->SetActive(false); // breaks the load off
    Steps(20);
    EXPECT_FALSE(image.sprite());
    image.sceneObject()->SetActive(true);
    WaitUntil([&] { return image.sprite() != nullptr; });

    // What was wanted last counts.
    image.setSpriteAssetName("blue.png");
    image.setSpriteAssetName("red.png");
    image.setSpriteAssetName("blue.png");
    // Clearing is the last wish here. The frames after it give any load still under way the time
    // to arrive wrongly.
    image.ClearSprite();
    Steps(20);
    EXPECT_FALSE(image.sprite());

    // A disabled image goes on loading, and then finds that something else is wanted.
    image.setSpriteAssetName("red.png");
    image.setEnabled(false);
    // Red is already on its way when the name changes. The first sprite to appear must be blue, so
    // the late red is thrown away.
    image.setSpriteAssetName("blue.png");
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_EQ(image.sprite()->rect().width, 8);
    image.setEnabled(true);
    // Enabling must not take a second reference to a sprite that the image already holds.
    EXPECT_EQ(AssetCache::AllRawObjectMap().at(image.sprite()->id())->m_ReferenceCount, 1);
}

TEST_F(XImageTest, AnImageKeepsItsColourWhenItsPageIsFilledBeforeItIsShown)
{
    // The page is inactive from the start, so the name is set before the image has ever been
    // enabled. The green from the content must not be lost to the colour shown while loading.
    SceneObject* page = ObjectFromJson(R"({"active": false, "rect": {}, "children": [
        {"rect": {}, "components": [{"type": "XGUI::XImage", "fields": {"color": [0, 1, 0, 1]}}]}]})");
    page->transform()->SetParent(canvas->transform(), false);
    auto& image = *page->transform()->GetChild(0)->GetComponent<XImage>();
    image.setSpriteAssetName("red.png");
    page->SetActive(true);
    WaitUntil([&] { return image.sprite() != nullptr; });
    EXPECT_EQ(image.color(), (Color{0, 1, 0, 1}));
}

TEST_F(XImageTest, AListenerMayAskForTheNextSprite)
{
    XImage& image = Showing("red.png");
    LuaState::Set("image", Ref<XImage>(&image));
    Lua("image.onComplete = function() image.spriteAssetName = 'blue.png' end");
    image.sceneObject()->SetActive(false);
    // Red is cached, so enabling completes at once and the listener changes the name from inside
    // that very call. The image must end with blue and give red back.
    image.sceneObject()->SetActive(true);
    WaitUntil([&] { return image.sprite() && image.sprite()->rect().width == 8; });
    EXPECT_FALSE(AssetCache::ContainsRawObject("red.png"));
}

TEST_F(XImageTest, AnUnknownNameShowsTheErrorSprite)
{
    Ref<Bundle> others = OpenBundle({{"error.png", Png(4, 4, {})}});
    XImage& image = FromContent(R"({"m_ErrorSprite": {"asset": "error.png"}})");
    int completed = 0;
    image.onComplete = [&] { ++completed; };
    // The name is not known to any bundle, so there is nothing to wait for: the error sprite
    // stands and onComplete has run when the call returns.
    image.setSpriteAssetName("unknown.png");
    ASSERT_TRUE(image.sprite());
    EXPECT_EQ(image.sprite()->rect().width, 4);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(image.spriteAssetName(), "unknown.png"); // tried again when it is next enabled
}

TEST_F(XImageTest, ANameThatFailedIsTriedAgain)
{
    // Decides by a flag whether an asset is known, so that a name can fail first and succeed
    // later.
    struct Growing : Options
    {
        bool isThere = false;
        bool ContainsAsset(const std::string&) const override { return isThere; }
    };
    auto growing = New<Growing>();
    AssetManagement::AssetManager::Instance()->Initialize(growing);
    Ref<Bundle> others = OpenBundle({{"error.png", Png(4, 4, {})}});
    // With an error sprite the image is not empty after the failure. In both cases the unchanged
    // name must be tried again and not be taken for one already shown.
    for (const char* fields : {"{}", R"({"m_ErrorSprite": {"asset": "error.png"}})"})
    {
        growing->isThere = false;
        XImage& image = FromContent(fields);
        image.setSpriteAssetName("red.png");
        growing->isThere = true; // its bundle has arrived
        image.setSpriteAssetName("red.png");
        WaitUntil([&] { return image.sprite() && image.sprite()->rect().width == 32; });
        DestroyNow(image.sceneObject());
    }
}

TEST_F(XImageTest, ASpriteThatAScriptSetsShows)
{
    XImage& image = Add<XImage>("image");
    Step();
    // An image without a sprite would draw a plain box, so it is made transparent from its first
    // frame.
    EXPECT_EQ(image.color(), XImage::s_DefulatColor);
    LuaState::Set("image", Ref<XImage>(&image));
    // Four units wide, which no sprite loaded by name is in this test.
    LuaState::Set("sprite", New<Sprite>(New<Texture>(4, 4)));
    Lua("image.sprite = sprite");
    EXPECT_EQ(image.color(), c_white);
    Lua("image.sprite = nil"); // the next row has none
    EXPECT_EQ(image.color(), XImage::s_DefulatColor);
    Lua("image.sprite = sprite");
    EXPECT_EQ(image.color(), c_white);

    // By turns with one that comes by name.
    auto shows = [&](float width) { return image.sprite() && image.sprite()->rect().width == width; };
    // The second turn asks for the name of the first again. It has to load even though the name is
    // the last one requested, because the script's sprite has replaced it.
    for (int turn = 0; turn < 2; ++turn)
    {
        image.setSpriteAssetName("red.png");
        WaitUntil([&] { return shows(32); });
        Lua("image.sprite = sprite");
        // Enabling again normally reloads the wanted name, but here it must not push out the
        // sprite that the script set.
        image.sceneObject()->SetActive(false);
        image.sceneObject()->SetActive(true);
        Steps(5);
        EXPECT_TRUE(shows(4));
    }
}

TEST_F(XImageTest, AnEmptyNameHidesTheIconOfEachRow)
{
    XImage& image = Add<XImage>("image");
    // Each row is coloured white before its name is set. The second empty name changes nothing,
    // yet must hide the icon again, and red.png is read while it still loads, so its alpha is 0
    // too.
    for (const char* name : {"", "", "red.png", ""})
    {
        image.setColor(c_white);
        image.setSpriteAssetName(name);
        EXPECT_EQ(image.color().a, 0) << name;
    }
    // With no name set afterwards, the colour stays: an image without a sprite may be a box on
    // purpose.
    image.setColor(c_white); // a plain box
    EXPECT_EQ(image.color(), c_white);
}

TEST_F(XImageTest, ACopyMadeWithoutASpriteKeepsTheColour)
{
    XImage& image = Add<XImage>("image");
    image.setColor({0, 1, 0, 1});
    image.setSpriteAssetName("red.png");
    // Copied while red still loads, when the colour on show is the transparent one. The copy must
    // know the green that waits behind it.
    auto* copy = Instantiate(image.sceneObject(), canvas->transform())->GetComponent<XImage>();
    WaitUntil([&] { return copy->sprite() != nullptr; });
    EXPECT_EQ(copy->color(), (Color{0, 1, 0, 1}));

    // Each holds the sprite for itself.
    auto* third = Instantiate(copy->sceneObject())->GetComponent<XImage>();
    // The third is made from a copy that already shows the sprite. It needs a reference of its
    // own, or destroying the other two would take the sprite away from it.
    for (XImage* gone : {&image, copy})
        DestroyNow(gone->sceneObject());
    Step();
    EXPECT_EQ(third->sprite()->rect().width, 32);
    DestroyNow(third->sceneObject());
    EXPECT_FALSE(AssetManagement::AssetCache::ContainsRawObject("red.png"));
}

TEST_F(XImageTest, PicksFromItsOwnList)
{
    Ref<Bundle> others = OpenBundle({{"a.png", Png(4, 4, {})}, {"b.png", Png(6, 6, {})}});
    XImage& image = FromContent(R"({"m_Sprites": [{"asset": "a.png"}, {"asset": "b.png"}]})");
    // Sprites from the list are at hand already and must not report a finished load.
    image.onComplete = [] { ADD_FAILURE(); };
    LuaState::Set("image", Ref<XImage>(&image));
    // The index counts from 0, so 1 is b.png, which is 6 by 6. It shows without waiting.
    Lua("image:SetSpriteByIndex(1)");
    EXPECT_EQ(image.rectTransform()->size(), Vector2(6, 6));
    EXPECT_EQ(image.color(), c_white);
    // One past the end of two sprites: the image is hidden and the message goes to the log.
    Lua("image:SetSpriteByIndex(2)");
    TakeLog("XImage.SetSpriteByIndex  idx out range (2)");
    EXPECT_EQ(image.color().a, 0);
}

TEST_F(XImageTest, DownloadsAPicture)
{
    WriteFile(folder / "face.png", Png(20, 10, {1, 2, 3, 255}));
    WriteFile(folder / "damaged.png", "no picture");
    XImage& image = Add<XImage>("image");
    int completed = 0;
    image.onComplete = [&] { ++completed; };
    image.setImageUrl("file://" + (folder / "face.png"));
    WaitUntil([&] { return completed == 1; });
    EXPECT_EQ(image.rectTransform()->size(), Vector2(20, 10));
    // Somebody else's face must not stay.
    image.setImageUrl("file://" + (folder / "damaged.png"));
    // A failed download clears the earlier face and does not count as completed.
    WaitUntil([&] { return !image.sprite(); });
    EXPECT_EQ(image.color().a, 0);
    EXPECT_EQ(completed, 1);

    // On a page that was closed while it loaded, and in a row that showed somebody else meanwhile.
    image.setImageUrl("file://" + (folder / "face.png"));
    // Hidden right after the request; the picture must still arrive once the page is back.
    image.sceneObject()->SetActive(false);
    image.sceneObject()->SetActive(true);
    WaitUntil([&] { return completed == 2; });
    EXPECT_EQ(image.sprite()->rect().width, 20);
    // The name and the address take turns, each completing once. Afterwards the image is switched
    // off and on, which must keep the face and not return to red.png.
    image.setSpriteAssetName("red.png");
    WaitUntil([&] { return completed == 3; });
    image.setImageUrl("file://" + (folder / "face.png"));
    WaitUntil([&] { return completed == 4; });
    EXPECT_EQ(image.sprite()->rect().width, 20);
    image.sceneObject()->SetActive(false);
    image.sceneObject()->SetActive(true);
    Steps(20);
    EXPECT_EQ(image.sprite()->rect().width, 20) << "and not the name that was wanted before";
    // The picture came from an address, so an empty address removes it.
    image.setImageUrl("");
    EXPECT_FALSE(image.sprite());

    // A stand-in is set by name, and a server may answer at the second time.
    image.setSpriteAssetName("red.png");
    WaitUntil([&] { return completed == 5; });
    // The sprite on show was set by name this time. Neither a failed download nor an empty address
    // may take it away.
    for (const char* address : {"missing.png", ""})
    {
        image.setImageUrl(*address ? "file://" + (folder / address) : "");
        Steps(20);
        EXPECT_TRUE(image.sprite());
    }
    image.setImageUrl("file://" + (folder / "missing.png"));
    // Lets the first attempt fail before the file is written, so that the same address has to be
    // asked again.
    Steps(20);
    WriteFile(folder / "missing.png", Png(20, 10, {1, 2, 3, 255}));
    image.setImageUrl("file://" + (folder / "missing.png"));
    WaitUntil([&] { return completed == 6; });
    EXPECT_EQ(image.sprite()->rect().width, 20);
}

TEST_F(XImageTest, AHiddenPageGetsItsPortraitsAndTheLastWishCounts)
{
    WriteFile(folder / "face.png", Png(20, 10, {1, 2, 3, 255}));
    const std::string url = "file://" + (folder / "face.png");
    XImage& image = Add<XImage>("image");
    auto isFace = [&] { return image.sprite() && image.sprite()->rect().width == 20; };
    auto setHidden = [&](bool isHidden) { image.sceneObject()->SetActive(!isHidden); };
    image.setImageUrl(url);
    setHidden(true);
    // The download goes on while the object is inactive, and the face is set before the page is
    // shown.
    WaitUntil(isFace);
    setHidden(false);
    Steps(2);
    EXPECT_TRUE(isFace());

    // A row that shows another sprite meanwhile, and then the same face again.
    image.setSpriteAssetName("red.png");
    WaitUntil([&] { return image.sprite() && !isFace(); });
    image.setImageUrl(url);
    WaitUntil(isFace);
    setHidden(true);
    setHidden(false);
    Steps(5);
    EXPECT_TRUE(isFace()) << "the name that it had before does not come back with the page";

    // The address is asked for first and the name after it, so the name wins. Once the sprite is
    // there, 20 more frames give the download time to come in late, and it must be ignored.
    image.ClearSprite();
    image.setImageUrl(url);
    image.setSpriteAssetName("red.png");
    WaitUntil([&] { return image.sprite() != nullptr; });
    Steps(20);
    EXPECT_FALSE(isFace());
    XImage& gone = Add<XImage>("gone");
    gone.sceneObject()->SetActive(false);
    gone.setImageUrl(url);
    // Destroyed with its download still pending; the frames after it let the answer come in when
    // the image no longer exists.
    DestroyNow(gone.sceneObject());
    Steps(20);
}

TEST_F(XImageTest, AnInvisibleImageIsStillHit)
{
    XImage& image = Showing("red.png");
    Step();
    // Four vertices are the one quad of a simple image.
    EXPECT_EQ(image.mesh().vertices.size(), 4u);
    image.setVisible(false);
    Step();
    // Hiding empties the mesh but leaves the image a target, so it can serve as an unseen touch
    // area.
    EXPECT_TRUE(image.mesh().vertices.empty());
    EXPECT_TRUE(image.raycastTarget());
    // While the image is hidden the new value is only remembered. The getter goes on saying true,
    // and false applies as soon as the image is visible.
    image.setRaycastTarget(false);
    EXPECT_TRUE(image.raycastTarget());
    image.setVisible(true);
    EXPECT_FALSE(image.raycastTarget());
}

TEST_F(XImageTest, IsHitInsideItsOutlineAlone)
{
    XImage& image = FromContent(R"({"m_IsColliderRaycast": true})");
    const Vector2 middle = Screen::size() / 2.0f;
    EXPECT_FALSE(image.IsRaycastLocationValid(middle, nullptr)); // a new outline is empty
    auto* outline = image.GetComponent<PolygonCollider2D>();
    ASSERT_TRUE(outline);
    // A triangle over the upper left half, where y is greater than x: (-20, 20) lies in it and
    // (20, -20) does not.
    outline->setPoints({{-50, -50}, {-50, 50}, {50, 50}});
    EXPECT_TRUE(image.IsRaycastLocationValid(middle + Vector2(-20, 20), nullptr));
    EXPECT_FALSE(image.IsRaycastLocationValid(middle + Vector2(20, -20), nullptr));
}

TEST_F(XImageTest, ASlicedClipKeepsItsBorders)
{
    XImage& image = FromContent(R"({"m_SlicedClipMode": true, "type": "Filled"})");
    image.rectTransform()->setSizeDelta({100, 60});
    Ref<Texture> texture = New<Texture>(40, 40);
    struct Case
    {
        Vector4 border;
        Image::FillMethod method;
        float amount;
        std::size_t cells;
        std::string last; ///< the uppermost cell on the right
        Vector2 uv;       ///< of its upper right corner
    };
    // The components run left, bottom, right, top, so the second border has a left edge only and
    // its right column and top row are empty.
    const Vector4 all(10), left(10, 0, 0, 0);
    const auto across = Image::FillMethod::Horizontal, up = Image::FillMethod::Vertical;
    // The image spans -50 to 50 by -30 to 30, with borders of 10. At 0.95 the fill ends at -50 +
    // 95 = 45, halfway through the right border, so u is 0.75 + 0.25 / 2 = 0.875. At 0.5 it ends
    // at 0: the right column is gone, and the middle shows its whole texture, up to u = 0.75, in
    // half the room. At 0.05 half of the left border is left, which gives u = 0.125.
    const Case cases[] = {
        {all, across, 1, 9, "(40, 20)-(50, 30)", {1, 1}},
        {all, across, 0.95f, 9, "(40, 20)-(45, 30)", {0.875f, 1}},
        {all, across, 0.5f, 6, "(-40, 20)-(0, 30)", {0.75f, 1}}, // squeezed
        {all, across, 0.05f, 3, "(-50, 20)-(-45, 30)", {0.125f, 1}},
        {all, across, 0, 3, "(-50, 20)-(-50, 30)", {0, 1}},
        {all, up, 0.5f, 6, "(40, -20)-(50, 0)", {1, 0.75f}},
        {left, across, 1, 9, "(50, 30)-(50, 30)", {1, 1}}, // an empty cell is not divided by
        {left, up, 1, 9, "(50, 30)-(50, 30)", {1, 1}},
    };
    for (const Case& wanted : cases)
    {
        // The border belongs to the sprite, so each case needs a new one over the same texture.
        image.setSprite(New<Sprite>(texture, Rect{0, 0, 40, 40}, Vector2(0.5f), 100.0f, wanted.border));
        image.setFillMethod(wanted.method);
        image.setFillAmount(wanted.amount);
        Step();
        std::vector<std::string> quads = Quads(image);
        ASSERT_EQ(quads.size(), wanted.cells) << wanted.amount;
        EXPECT_EQ(quads.back(), wanted.last);
        // Each quad has four vertices, and the third of them is the upper right corner, so the
        // last quad's is the second from the end.
        Vector2 uv(image.mesh().vertices[image.mesh().vertices.size() - 2].uv0);
        EXPECT_LT(glm::distance(uv, wanted.uv), 1e-4f) << wanted.amount;
    }
}

TEST_F(XImageTest, MasksReachAcrossCanvasesWhenTold)
{
    auto& box = Add<RectMask>("box", {50, 50});
    auto& layer = *SceneObject::Make("layer", box.transform())->AddComponent<Canvas>();
    // A canvas with its own sorting normally cuts its content off from masks above it. The three
    // cases below check which field lets the mask through.
    layer.setOverrideSorting(true);
    struct Case
    {
        const char* fields;
        bool isMasked;
    };
    for (const auto& [fields, isMasked] :
         {Case{"{}", false}, Case{R"({"m_IgnoreAttachingCanvas": true})", true},
          Case{R"({"m_IsCanSortingMask": true})", false}})
    {
        XImage& image = FromContent(fields);
        image.transform()->SetParent(layer.transform(), false);
        // Far outside the box, which is 50 wide, so the image is culled exactly when the mask
        // applies to it.
        image.rectTransform()->setAnchoredPosition({500, 0});
        Step();
        EXPECT_EQ(image.isCulled(), isMasked) << fields;
        // Switching the mask off frees the image at once, while switching it on again is checked
        // after a frame.
        box.setEnabled(false);
        EXPECT_FALSE(image.isCulled());
        box.setEnabled(true);
        Step();
        EXPECT_EQ(image.isCulled(), isMasked) << fields;
        image.setEnabled(false);
        EXPECT_TRUE(image.masks().empty());
    }

    // A mask that content names holds wherever it stands.
    SceneObject* both = ObjectFromJson(R"({"children": [
        {"name": "mask", "components": [{"type": "RectTransform"}, {"type": "RectMask"}]},
        {"name": "image", "components": [{"type": "RectTransform"}, {"type": "XGUI::XImage", "fields":
            {"m_IsCanSortingMask": true, "m_xParentMask": {"ref": "mask"}}}]}]})");
    both->transform()->SetParent(canvas->transform(), false);
    auto* image = both->GetComponentInChildren<XImage>();
    auto* mask = both->GetComponentInChildren<RectMask>();
    // The mask is a sibling here, not a parent, so it can only have been found through the
    // reference in the content.
    ASSERT_EQ(image->masks().size(), 1u);
    EXPECT_EQ(image->masks()[0].mask, mask);
    DestroyNow(image->sceneObject());
    Steps(2); // the mask has forgotten it
}

TEST_F(XImageTest, SequencesOfAGroupShareTheirMaterial)
{
    SceneObject::Make("shaders")->AddComponent<XShader>();
    WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    auto& a = Add<XImageSequence>("a");
    auto& b = Add<XImageSequence>("b");
    // The group name has to be set before the first frame, in which the material is chosen by it.
    a.groupName = b.groupName = "fire";
    Step();
    ASSERT_EQ(a.material()->name(), "fire");
    EXPECT_EQ(a.material(), b.material());
    // The 3 and the 10 arrive as _YCount and _Speed, and are read through the other image to show
    // that the group has one material.
    a.SetSeqData(2, 3, 10, 0.5f);
    EXPECT_EQ(b.material()->GetFloat("_YCount"), 3);
    EXPECT_EQ(b.material()->GetFloat("_Speed"), 10);

    auto& button = *b.AddComponent<Button>();
    CanvasExtension::SetGray(button, true);
    EXPECT_EQ(b.material()->GetFloat("_Saturation"), 1);
    // The strength given here ends up in _Saturation, and switching gray off sets it to 1.
    CanvasExtension::SetGray(b, true, 0.25f);
    EXPECT_EQ(b.material()->GetFloat("_Saturation"), 0.25f);
    CanvasExtension::SetGray(b, false);
    EXPECT_EQ(b.material()->GetFloat("_Saturation"), 1);

    // A new group name is applied by InitMaterial. The image then leaves the shared material, and
    // the one that stays in the old group keeps it.
    b.groupName = "ice";
    b.InitMaterial();
    EXPECT_EQ(b.material()->name(), "ice");
    EXPECT_EQ(a.material()->name(), "fire");

    Add<XImageSequence>("nameless");
    Step();
    TakeLog("XImageSequence::CheckMaterial m_GroupName IsNullOrEmpty");
}

TEST_F(XImageTest, AColourLeavesImagesWithoutASpriteTransparent)
{
    XImage& empty = Add<XImage>("empty");
    XImage& full = Showing("red.png");
    Step();
    // The colour is applied to the images below the canvas, but one without a sprite must keep
    // alpha 0 or it would turn into a green box.
    CanvasExtension::SetColor(*canvas->rectTransform(), "#00ff00");
    EXPECT_EQ(empty.color().a, 0);
    EXPECT_EQ(full.color(), (Color{0, 1, 0, 1}));
}

TEST_F(XImageTest, ShowsAFileOfThePackage)
{
    WritePackage("logo/a.png", Png(12, 6, {9, 9, 9, 255}));
    WriteFile(folder / "secret.png", Png(1, 1, {}));
    // Both ways of loading have to give the same results, so the steps are written to wait in
    // either case.
    for (bool async : {true, false})
    {
        auto& image = Add<XImageFile>("image");
        image.async = async;
        Step();
        EXPECT_FALSE(image.visible());
        image.LoadStreamingPath("logo/a.png");
        WaitUntil([&] { return image.visible(); });
        EXPECT_EQ(image.nativeSize(), Vector2(12, 6));
        image.setVisible(false);
        // A load that is asked for on an inactive object must finish too, and make the image
        // visible again.
        image.sceneObject()->SetActive(false);
        image.LoadStreamingPath("logo/a.png");
        WaitUntil([&] { return image.visible(); });
        image.sceneObject()->SetActive(true);
        // The path would climb out of the package folder, where a real file is waiting, so it is
        // refused with an exception and not merely as a missing file.
        EXPECT_ANY_THROW(image.LoadStreamingPath("../secret.png"));
        // A file that does not exist leaves the earlier picture in place, as its size of 12 by 6
        // shows.
        image.LoadPersistentPath("missing.png");
        Steps(20);
        EXPECT_EQ(image.nativeSize(), Vector2(12, 6));
    }
    TakeLog("XImageFile::LoadAsyncCoroutine . ");
}

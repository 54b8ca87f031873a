/*
 * Puts together a screen that shows many kinds of elements side by side, for a test to draw and
 * look at. It makes two sprites in memory, a framed panel and a disc, and places the parts through
 * Add by their upper left corners, in units of a 1280 x 720 layout. Layout groups and the slider
 * then arrange their own children. The picture test compares colours at fixed places, so moving or
 * recolouring a part here can mean a change there.
 */
#include "tests/engine/ui/SampleScreen.h"

#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextMeshText.h"
#include "engine/ui/Toggle.h"

namespace
{
/// By its upper left corner, from that of its parent.
template <class T>
T& Add(Transform& parent, const char* name, Rect place)
{
    auto* object = SceneObject::Make(name, &parent);
    auto* rect = object->AddComponent<RectTransform>();
    rect->setAnchorMin({0, 1});
    rect->setAnchorMax({0, 1});
    rect->setPivot({0, 1});
    rect->setSizeDelta(place.size());
    // The rect transform's y points up while places count downwards from the top, so {20, 50}
    // becomes (20, -50).
    rect->setAnchoredPosition({place.x, -place.y});
    if constexpr (std::is_same_v<T, RectTransform>)
        return *rect;
    else
        return *object->AddComponent<T>();
}

/// A box with a light edge, a dark middle and a mark in its upper left corner.
Ref<Sprite> MakePanel()
{
    auto texture = New<Texture>(32, 32);
    texture->wrapMode = TextureWrap::Clamp;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
        {
            // The distance to the nearest edge, from 0 to 15. Below 2 it is the gold line, from 2
            // to 7 the blue frame, and from 8 on the dark middle.
            int edge = std::min({x, y, 31 - x, 31 - y});
            Color color = edge < 2   ? Color{1, 0.85f, 0.4f}
                          : edge < 8 ? Color{0.35f, 0.45f, 0.7f}
                                     : Color{0.2f, 0.25f, 0.4f};
            // Rows count from below, so y > 23 is the top. The mark fits into the border of 8
            // given to the sprite, whose corners keep their shape when it is sliced.
            if (x < 8 && y > 23 && edge >= 2)
                color = {1, 0.3f, 0.2f};
            texture->SetPixel(x, y, color);
        }
    texture->Apply();
    return New<Sprite>(texture, Rect{0, 0, 32, 32}, Vector2(0.5f), 100.0f, Vector4(8));
}

Ref<Sprite> MakeDisc(Color inner, Color outer)
{
    auto texture = New<Texture>(64, 64);
    texture->wrapMode = TextureWrap::Clamp;
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x)
        {
            // The centre of 64 pixels lies between 31 and 32.
            float radius = glm::distance(Vector2(x, y), Vector2(31.5f));
            Color color = radius < 16 ? inner : outer;
            // Opaque up to a radius of 30 and gone at 31, which gives a soft rim one pixel wide.
            color.a = Clamp01(31 - radius);
            texture->SetPixel(x, y, color);
        }
    texture->Apply();
    auto sprite = New<Sprite>(texture);
    sprite->setName("disc");
    return sprite;
}

Text& AddText(Transform& parent, const char* content, Rect place, int size = 20)
{
    // The text also serves as the name of its object.
    auto& text = Add<Text>(parent, content, place);
    text.setFont(Font::Packaged());
    text.setFontSize(size);
    text.setText(content);
    return text;
}
} // namespace

void BuildSampleScreen(Canvas& canvas)
{
    Transform& root = *canvas.transform();
    Ref<Sprite> panel = MakePanel(), disc = MakeDisc({1, 1, 1}, {0.9f, 0.3f, 0.3f});

    auto& back = Add<Image>(root, "back", {20, 20, 600, 320});
    back.setSprite(panel);
    back.setType(Image::Type::Sliced);
    AddText(*back.transform(), "Sliced, tiled and filled", {20, 12, 400, 30});
    auto& tiled = Add<Image>(*back.transform(), "tiled", {20, 50, 150, 100});
    tiled.setSprite(disc);
    tiled.setType(Image::Type::Tiled);
    for (int i = 0; i < 4; ++i)
    {
        auto& filled = Add<Image>(*back.transform(), "filled", {190 + i * 95.0f, 50, 80, 80});
        filled.setSprite(disc);
        filled.setType(Image::Type::Filled);
        filled.setFillMethod(i == 3 ? Image::FillMethod::Radial180 : Image::FillMethod::Radial360);
        filled.setFillOrigin(i == 3 ? 0 : 2);
        // The first three are filled by 0.3, 0.55 and 0.8.
        filled.setFillAmount(i == 3 ? 0.6f : 0.3f + 0.25f * i);
    }
    auto& plain =
        AddText(*back.transform(),
                "Plain text with <b>bold</b>, <i>slanted</i>, <color=#ffd040>colour</color>, "
                "<size=30>size</size> and a box <quad size=24 width=2 /> between words. 天地玄黄，宇宙洪荒。",
                {20, 170, 560, 140});
    plain.sceneObject()->AddComponent<Outline>()->setEffectColor({0, 0, 0, 0.8f});

    auto& layer = Add<Canvas>(root, "layer", {640, 20, 620, 320});
    // The layer is sorted by its own number and not by its place among the children of the root.
    layer.setOverrideSorting(true);
    layer.setSortingOrder(3);
    auto& front = Add<Image>(*layer.transform(), "front", {0, 0, 620, 320});
    front.setSprite(panel);
    front.setType(Image::Type::Sliced);
    auto& mesh = Add<TextMeshText>(*layer.transform(), "mesh", {20, 15, 580, 290});
    auto sprites = New<TextMeshSprites>();
    // This is sprite 0 in the text below.
    sprites->sprites = {disc};
    mesh.setSpriteAsset(sprites);
    mesh.setFontSize(44);
    mesh.useOutline = true;
    mesh.outlineWidth = 0.4f;
    mesh.outlineThickness = 0.4f;
    mesh.setOutlineColor({120, 20, 20, 255});
    mesh.useUnderlay = true;
    mesh.underlayOffsetX = 0.6f;
    mesh.underlayOffsetY = -0.6f;
    mesh.setEnableVertexGradient(true);
    mesh.setColorMode(GradientMode::Vertical);
    mesh.setColorGradient({{1, 1, 0.6f}, {1, 1, 0.6f}, {1, 0.5f, 0.1f}, {1, 0.5f, 0.1f}});
    mesh.setText("Text mesh 文字 with <sprite=0> and\n<link=\"home\"><u>a link</u></link>, <s>struck</s>, "
                 "<color=#60ff90>green</color>, <size=24>small</size>");

    auto& scroll = Add<Image>(root, "scroll", {20, 360, 260, 340});
    scroll.setSprite(panel);
    scroll.setType(Image::Type::Sliced);
    auto& view = Add<RectMask>(*scroll.transform(), "view", {12, 12, 236, 316});
    auto& list = Add<VerticalLayoutGroup>(*view.transform(), "list", {0, 0, 236, 100});
    list.setSpacing(6);
    // The rows keep their own height of 44 instead of getting one from the group.
    list.setChildControlHeight(false);
    list.setChildForceExpandHeight(false);
    // Replaces the height of 100 given above: twelve rows of 44 and eleven gaps of 6 make 594.
    list.sceneObject()->AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    for (int i = 0; i < 12; ++i)
    {
        auto& row = Add<Image>(*list.transform(), "row", {0, 0, 236, 44});
        row.setColor(i % 2 ? Color{0.5f, 0.55f, 0.8f} : Color{0.35f, 0.6f, 0.5f});
        AddText(*row.transform(), ("Row " + std::to_string(i)).c_str(), {10, 8, 200, 30});
    }
    // It sits on the framed panel but scrolls within the smaller view, so the rows never cover the
    // frame.
    auto* scroller = scroll.sceneObject()->AddComponent<ScrollRect>();
    scroller->content = list.rectTransform();
    scroller->setViewport(view.rectTransform());
    scroller->horizontal = false;
    // The view now shows 70 to 386 of the list. That cuts row 1, from 50 to 94, at the top and row
    // 7, from 350 to 394, at the bottom.
    list.rectTransform()->setAnchoredPosition({0, 70});

    auto& grid = Add<GridLayoutGroup>(root, "grid", {300, 360, 320, 340});
    // Four cells fit side by side, 4 * 70 + 3 * 10 = 310 of 320, so 14 of them need four rows,
    // again 310 of 340.
    grid.setCellSize({70, 70});
    grid.setSpacing({10, 10});
    for (int i = 0; i < 14; ++i)
        Add<Image>(*grid.transform(), "cell", {0, 0, 0, 0}).setSprite(i % 3 ? panel : disc);

    auto& slider = *Add<Image>(root, "slider", {660, 380, 400, 16}).AddComponent<Slider>();
    // The target is the image that the slider was added to, which serves as the track.
    Graphic& track = *slider.targetGraphic();
    track.setColor({0.3f, 0.3f, 0.35f});
    auto& fill = Add<Image>(*slider.transform(), "fill", {0, 0, 0, 0});
    fill.setColor({0.3f, 0.8f, 0.4f});
    auto& knob = Add<Image>(*slider.transform(), "knob", {0, 0, 0, 0});
    knob.setSprite(disc);
    slider.setFillRect(fill.rectTransform());
    slider.setHandleRect(knob.rectTransform());
    // The slider stretches the fill through its anchors, and sizeDelta would be added to that, so
    // it has to be 0 for the fill to end at the value.
    fill.rectTransform()->setSizeDelta({0, 0});
    fill.rectTransform()->setAnchoredPosition({0, 0});
    knob.rectTransform()->setPivot({0.5f, 0.5f});
    knob.rectTransform()->setSizeDelta({36, 20});
    knob.rectTransform()->setAnchoredPosition({0, 0});
    // Fills 0.65 * 400 = 260 of the track, up to 920 on the screen.
    slider.setValue(0.65f);

    for (int i = 0; i < 2; ++i)
    {
        auto& toggle = *Add<Image>(root, "toggle", {660 + i * 200.0f, 430, 40, 40}).AddComponent<Toggle>();
        auto& check = Add<Image>(*toggle.transform(), "check", {8, 8, 24, 24});
        check.setColor({0.1f, 0.5f, 0.2f});
        toggle.setGraphic(&check);
        // Sets the state without telling listeners. The mark still fades in over some frames, so a
        // picture has to wait for it.
        toggle.SetIsOnWithoutNotify(i == 0);
        AddText(root, i ? "off" : "on", {710 + i * 200.0f, 436, 100, 30});
    }

    auto& field = *Add<Image>(root, "field", {660, 500, 400, 44}).AddComponent<InputField>();
    auto& typed = AddText(*field.transform(), "typed", {10, 8, 380, 30});
    typed.setColor({0.1f, 0.1f, 0.1f});
    field.setTextComponent(&typed);
    field.setText("Typed text 文字");
    field.ActivateInputField();

    // Markup that breaks off, a colour that is none, a word too long for the 400 of width and a
    // character of four bytes in UTF-8: the text has to cope with them all.
    AddText(
        root,
        "Wrong markup <b <color=zz>, anendlesswordwithoutanyblankthatmustbebrokensomewhere, \xF0\x9F\xA6\x84",
        {660, 570, 400, 130});
}

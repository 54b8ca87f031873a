/*
 * Two helpers for trying out a character, one with buttons on the screen and one with keys. The
 * first makes its own avatar in Start and changes the assets of its parts, while the second works
 * on an avatar that it finds on its own object. Both do nothing while they have no avatar.
 */
#include "client/devtools/editor/XAvatarTest.h"

#include "client/avatar/parts/XAvatarBodyPart.h"
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using RirUdero::XAvatar;

REGISTER(XAvatarTest, Component)
{
    c.Field<&XAvatarTest::bodys>("bodys");
    c.Field<&XAvatarTest::hairs>("hairs");
    c.Field<&XAvatarTest::bodyIdx>("bodyIdx");
    c.Field<&XAvatarTest::hairidx>("hairidx");
    c.Property<&XAvatarTest::avatar>("xavatar");
}

REGISTER(XAvatarTestQuality, Component)
{
    c.Field<&XAvatarTestQuality::effectVisible>("effectVisible");
    c.Field<&XAvatarTestQuality::bodyType>("bodyType");
    c.Field<&XAvatarTestQuality::isexName>("isexName");
    c.Field<&XAvatarTestQuality::bodys>("bodys");
    c.Field<&XAvatarTestQuality::hairs>("hairs");
}

void XAvatarTest::Start()
{
    constexpr std::int32_t c_parts = 4;
    xavatar = SceneObject::Make("Avatar", transform())->AddComponent<XAvatar>();
    // The parts are made here, before a button can be pressed, because Dress and the hair button
    // use the body part without testing for it.
    for (std::int32_t type = 0; type < c_parts; ++type)
        xavatar->AddPart(type);
}

/// None when the list is empty.
static const std::string* Next(const std::vector<std::string>& names, std::int32_t& index)
{
    if (names.empty())
        return nullptr;
    // Scripts can set the index, so a negative one counts as 0 and one past the end wraps round.
    // With 3 names and an index of 3, the first name is taken and the index becomes 1.
    const auto at = static_cast<std::size_t>(std::max(index, 0)) % names.size();
    index = static_cast<std::int32_t>(at + 1);
    return &names[at];
}

void XAvatarTest::OnGui()
{
    constexpr GuiSize c_size{200, 100};
    auto isPressed = [](const char* caption) { return Gui::Button(caption, Gui::buttonStyle(), c_size); };
    if (!xavatar)
        return;
    if (isPressed("改变身体"))
        if (const std::string* name = Next(bodys, bodyIdx))
            xavatar->AddPart(1)->setAssetName(*name);
    if (isPressed("激活"))
        xavatar->sceneObject()->SetActive(true);
    if (isPressed("设置骨骼与身体"))
        Dress();
    if (isPressed("换头"))
        if (const std::string* name = Next(hairs, hairidx))
            xavatar->bodyPart()->SetSkinName(RirUdero::XAvatarPart::BodyPartSkinType::Hair, *name);
}

void XAvatarTest::Dress()
{
    using Skin = RirUdero::XAvatarPart::BodyPartSkinType;
    // Everything below goes to this one part: its own asset, three skins and the animations. The
    // names are fixed and do not come from the lists that the other buttons step through.
    RirUdero::XAvatarBodyPart& body = *xavatar->bodyPart();
    body.setAssetName("z_zs_skl.prefab");
    body.SetSkinName(Skin::Body, "z_zs_skin.prefab");
    body.SetSkinName(Skin::Hair, "z_zs_tou_skin.prefab");
    body.SetSkinName(Skin::Face, "z_zs_lian_skin.prefab");
    body.setAnimationAssetName("Temp_oc.overrideController");
}

void XAvatarTestQuality::Start()
{
    // Looked up once, so an avatar that is added to the object later is not noticed.
    xavatar = GetComponent<XAvatar>();
}

void XAvatarTestQuality::Update()
{
    if (!xavatar)
        return;
    if (Input::GetKeyUp(Key::U))
        xavatar->setSkinQuality(XAvatar::SkinQuality::Normal);
    else if (Input::GetKeyUp(Key::I))
        xavatar->setSkinQuality(XAvatar::SkinQuality::Low);
    if (Input::GetKeyDown(Key::O))
    {
        // The flag starts as true, so the first press hides the effects.
        effectVisible = !effectVisible;
        Log::Info("---->" + ToText(effectVisible));
        xavatar->SetPartEffectVisible(bodyType, effectVisible);
    }
    if (Input::GetKeyDown(Key::K))
    {
        // The flag turns over even when there is no body part to take the name.
        isexName = !isexName;
        if (RirUdero::XAvatarPart* body = xavatar->GetPart(XAvatar::bodyType))
            body->setAnimationExName(isexName ? "zuijiu" : "");
    }
}

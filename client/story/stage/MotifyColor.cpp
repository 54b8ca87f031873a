/*
 * Applies a set of four colours to the body and hair materials of a story character. Setting the
 * colour stores it and runs ChangeAllColor, which looks the material components up through
 * FindMaterials if it holds none and then updates them. The components stay in a dictionary
 * between calls until ClearMaterialComponentDictionary gets a new code.
 */
#include "client/story/stage/MotifyColor.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(MotifyColor::AvatarColor)
{
    using C = MotifyColor::AvatarColor;
    c.Field<&C::clothesColor>("clothesColor");
    c.Field<&C::baldricColor>("baldricColor");
    c.Field<&C::metalColor>("metalColor");
    c.Field<&C::hairColor>("hairColor");
}

REGISTER(MotifyColor, Component)
{
    using M = MotifyColor;
    c.Field<&M::StoryAvatar>("StoryAvatar");
    c.Field<&M::StorySimpleAvatar>("StorySimpleAvatar");
    c.Field<&M::mode>("mode");
    c.Field<&M::mCode>("mCode", Marks::Content);
    c.Field<&M::m_avatarColor>("m_avatarColor", Marks::Content);
    // Writing through this property recolours at once, whereas the plain field above only stores
    // the value.
    c.Property<&M::avatarColor, &M::setAvatarColor>("avatarColor");
    c.Operation<&M::ChangeAllColor>("ChangeAllColor");
    c.Operation<&M::ClearMaterialComponentDictionary>("ClearMaterialComponentDictionary");
}

void MotifyColor::setAvatarColor(AvatarColor color)
{
    m_avatarColor = color;
    ChangeAllColor();
}

void MotifyColor::FindMaterials()
{
    // StorySimpleAvatar is used if StoryAvatar is unset or has no avatar for the mode, but not if
    // that avatar merely lacks a body part.
    const XStoryAvatarNew* avatar = StoryAvatar ? StoryAvatar->GetControlClipAvatar(mode) : nullptr;
    XStoryAvatarPartNew* body = avatar ? avatar->GetPart(XStoryAvatarNew::c_body)
                                : StorySimpleAvatar
                                    ? StorySimpleAvatar->GetAvatarPart(XStoryAvatarNew::c_body)
                                    : nullptr;
    if (!body)
        return;
    const auto add = [this](std::int32_t kind, const SkinnedMeshRenderer* skin)
    {
        if (!skin)
            return;
        auto* material = EngineExtension::TryAddComponent<XMaterialComponent>(*skin->sceneObject());
        material->Initialize();
        m_materialComponentDictionary[kind] = material;
    };
    add(c_body, body->bodySkinnedMeshRenderer());
    add(c_hair, body->hairSkinnedMeshRenderer());
}

void MotifyColor::ChangeAllColor()
{
    // Entries whose component is gone are dropped first, as the loop below uses them unchecked.
    std::erase_if(m_materialComponentDictionary, [](const auto& entry) { return !entry.second; });
    if (m_materialComponentDictionary.empty())
        FindMaterials();
    for (const auto& [kind, material] : m_materialComponentDictionary)
    {
        if (kind == c_hair)
            material->UpdateHairColor(m_avatarColor.hairColor);
        // There is no else: the hair entry gets its hair colour and then these three as well.
        material->UpdateMaterialColor(0, m_avatarColor.clothesColor);
        material->UpdateMaterialColor(1, m_avatarColor.baldricColor);
        material->UpdateMaterialColor(2, m_avatarColor.metalColor);
    }
}

void MotifyColor::ClearMaterialComponentDictionary(std::int32_t code)
{
    // Going from 3 to 4 empties the dictionary, 3 to 3 keeps it. Colours stay as they are until
    // the next ChangeAllColor, which searches again.
    if (std::exchange(mCode, code) != code)
        m_materialComponentDictionary.clear();
}

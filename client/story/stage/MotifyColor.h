#pragma once

#include "client/fight/looks/XMaterialComponent.h"
#include "client/story/stage/XStoryAvatarChangeControl.h"
#include "client/story/stage/XStoryAvatarSimpleControl.h"

/// Colours the character of a story's controller. Each code is 0xAARRGGBB.
class MotifyColor : public Component
{
    REGISTERED(MotifyColor)

public:
    struct AvatarColor
    {
        std::uint32_t clothesColor = 0, baldricColor = 0, metalColor = 0, hairColor = 0;

        REGISTERED_VALUE(AvatarColor)
    };

    // The character: by its name, or the only one.
    Ref<XStoryAvatarChangeControl> StoryAvatar;
    Ref<XStoryAvatarSimpleControl> StorySimpleAvatar;
    std::string mode = "player";

    AvatarColor avatarColor() const { return m_avatarColor; }
    void setAvatarColor(AvatarColor color);
    void ChangeAllColor();
    /// With another code, the character is looked up again.
    void ClearMaterialComponentDictionary(std::int32_t code);

private:
    void FindMaterials();

    static constexpr std::int32_t c_body = 1, c_hair = 2;
    std::map<std::int32_t, Ref<XMaterialComponent>> m_materialComponentDictionary;
    std::int32_t mCode = 0;
    AvatarColor m_avatarColor;
};

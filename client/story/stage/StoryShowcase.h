#pragma once

#include "client/core/LatestRequest.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/story/stage/StoryControl.h"
#include "client/story/stage/StoryLoads.h"
#include "client/story/tracks/AvatarControlTrack.h"
#include "engine/animation/AnimationTrack.h"
#include "engine/rendering/camera/Camera.h"

/// Base of components that show characters on several timelines: finds the clips that dress them by name, changes their
/// parts and animations, and lights them.
class StoryShowcase : public StoryControl
{
    REGISTERED(StoryShowcase)

public:
    /// Camera that scripts rotate about a character.
    class RotateCamera : public Counted
    {
        REGISTERED(RotateCamera)

    public:
        Ref<Camera> camera_temp;
        Ref<Transform> lookPoint;
        Vector3 OrignalRotate{0}; ///< degrees, as it was made
        Ref<Transform> rotateObj, camOrignalPoint, CamTar;
        float defaultFied = 0; ///< its field of view then

        void Remember();
    };

    Ref<Light> avatarLight; ///< only for the characters
    Ref<SceneObject> water;
    float moveTime = 0.6f; ///< for scripts

    void ChangePart(std::int32_t type, const std::string& skeleton, const std::string& body,
                    const std::string& face, const std::string& hair, std::int32_t attachPartType,
                    const std::string& attachBoneName, const std::string& pName,
                    const std::string& boneEffect, const Action<>& callback);

    // Parts of a character, by the name of its clip. Null until it is dressed.
    XStoryAvatarNew* GetControlClipAvatar(const std::string& pName) const;
    XStoryAvatarPartNew* GetAvatarPart(const std::string& pName, std::int32_t idx) const;
    Transform* GetSklPart(const std::string& pName, const std::string& bone) const;
    HeadLookController* GetHeadLookController(const std::string& pName) const;
    SpringManager* GetSpringManager(const std::string& pName) const;
    void ControlWeapon(bool shown, const std::string& pName) const;

    // 0xAARRGGBB.
    void Skin_SetBodyColors(const std::string& pName, std::uint32_t color1, std::uint32_t color2,
                            std::uint32_t color3) const;
    void Skin_DisableBodyColors(const std::string& pName) const;
    void Skin_SetHairColor(const std::string& pName, std::uint32_t color) const;
    void SetRimLight(const std::string& pName, std::uint32_t color, float power, float width) const;

    void SetWeather(std::int32_t pdayandNightType, std::int32_t pweatherType) const;
    bool HasCharacter(const std::string& pName) const { return controlClips.contains(pName); }
    const StoryPartRequest& part() const { return m_part; }

protected:
    void SetUp() override;
    void Update() override;
    void OnDestroy() override;

    /// Null for an unknown name, for which some subclasses throw.
    virtual AvatarControlClip* FindClip(const std::string& pName) const;
    /// The clip of that name on the tracks of that name.
    void RegisterClips(const TimelinePlayer& player, const std::string& trackName,
                       const std::string& clipName);
    void RegisterClip(const TimelineOutput& output, const std::string& clipName);
    /// Puts the animation into the track "playerAnim", and plays. Calls once for each clip there.
    void SwapAnimation(TimelinePlayer& player, const std::string& name, const Action<>& callback);
    /// Closer to the camera, or back. There is neither water nor are there weapons.
    void Enlarge(bool near, const std::string& pName);
    void MoveTo(Vector3 position) { transform()->setPosition(position); }

    std::map<std::string, Ref<AvatarControlClip>> controlClips;
    Vector3 orignalPos{0};
    const Vector3 targetPos{-680, 17.4f, 0};

private:
    struct Swapped
    {
        Ref<AnimationClip> before; ///< the timeline's own
        Ref<StoryShowcase> by;
    };
    static inline State<std::map<Ref<AnimationClipAsset>, Swapped>> s_swapped; ///< by the place

    XStoryAvatarPartNew* FindBody(const std::string& pName) const;
    void PutAnimation(const Ref<AnimationClipAsset>& place, Object* loaded);

    Ref<XEnvironmentSetting> environment;
    /// Change of one part. A newer request takes over the assets and callbacks of the one that still loads.
    struct Change
    {
        StoryPartRequest wanted;
        Action<> onDone;
        LatestRequest load;
    };

    StoryPartRequest m_part; ///< the last one
    StoryLoads m_loads;
    std::map<std::pair<std::string, std::int32_t>, Change> m_changes; ///< by character and part
    std::map<int, std::string> m_wantedClips;                         ///< by the place's id
};

#include "client/story/stage/XStoryAvatarChangeControl.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER(XStoryAvatarChangeControl, StoryShowcase)
{
    using T = XStoryAvatarChangeControl;
    c.Field<&T::avatar1timeline>("avatar1timeline");
    c.Field<&T::avatar2timeline>("avatar2timeline");
    c.Field<&T::avatar2timeline2>("avatar2timeline2");
    c.Field<&T::avatar3timeline1>("avatar3timeline1");
    c.Field<&T::avatar3timeline2>("avatar3timeline2");
    c.Field<&T::scale1timeline>("scale1timeline");
    c.Field<&T::scale2timeline>("scale2timeline");
    c.Field<&T::RotateCameraList>("RotateCameraList");
    c.Operation<&T::AddHeadLock>("AddHeadLock");
    c.Operation<&T::SetPlayableTime>("SetPlayableTime");
    c.Operation<&T::SetMode>("SetMode");
    c.Operation<&T::PlayCreateRoleAnim2>("PlayCreateRoleAnim2");
    c.Operation<&T::SetAnimationClip>("SetAnimationClip", {nullptr});
    c.Operation<&T::SetOpenScale>("SetOpenScale");
    c.Operation<&T::ResetEnlarge>("ResetEnlarge");
    c.Operation<&T::ResetPos>("ResetPos");
    c.Operation<&T::SetRimLight>("Skin_SetFresnel");
}

static void Show(SceneObject* object, bool shown)
{
    if (object)
        object->SetActive(shown);
}

/// Ancestor that many levels above the object.
static SceneObject* Above(const SceneObject* object, int steps)
{
    const Transform* found = object ? object->transform() : nullptr;
    for (; found && steps > 0; --steps)
        found = found->parent();
    return found ? found->sceneObject() : nullptr;
}

static void ToEnd(TimelinePlayer* player)
{
    if (player && player->time() < player->duration())
        player->setTime(player->duration());
}

static void ToStart(TimelinePlayer* player)
{
    if (player)
        player->setTime(0);
}

void XStoryAvatarChangeControl::SetUp()
{
    StoryShowcase::SetUp();
    for (const Ref<RotateCamera>& camera : RotateCameraList)
        if (camera)
            camera->Remember();
    playableDirector = GetComponent<TimelinePlayer>();
    if (playableDirector)
        RegisterClips(*playableDirector, "player", "player");

    const std::pair<SceneObject*, const char*> others[] = {{avatar1timeline, "player1"},
                                                           {avatar2timeline, "player2"},
                                                           {avatar2timeline2, "player2"},
                                                           {avatar3timeline1, "henshin_devil1"},
                                                           {avatar3timeline2, "henshin_devil2"}};
    for (std::size_t i = 0; i < m_directors.size(); ++i)
    {
        const auto& [object, name] = others[i];
        m_directors[i] = object ? object->GetComponent<TimelinePlayer>() : nullptr;
        if (m_directors[i])
            RegisterClips(*m_directors[i], name, name);
    }
}

void XStoryAvatarChangeControl::OnEnable()
{
    if (std::exchange(m_isEnabling, true)) // what it switches may hold it
        return;
    Show(avatar2timeline, false);
    Show(Above(avatar2timeline, 1), false);
    Show(Above(avatar1timeline, 2), true);
    Show(avatar1timeline, false);
    Show(avatar2timeline2, false);
    Show(scale1timeline, false);
    Show(scale2timeline, false);
    Show(water, true);
    m_isEnabling = false;
}

void XStoryAvatarChangeControl::OnDisable()
{
    Show(Above(avatar2timeline, 1), false);
    Show(avatar1timeline, false);
    Show(scale1timeline, false);
    Show(scale2timeline, false);
}

AvatarControlClip* XStoryAvatarChangeControl::FindClip(const std::string& pName) const
{
    if (!controlClips.contains(pName))
        throw std::invalid_argument(Format("there is no character {0}", pName));
    return StoryShowcase::FindClip(pName);
}

void XStoryAvatarChangeControl::AddHeadLock(const std::string& pName) const
{
    if (AvatarControlClip* clip = FindClip(pName))
        clip->AddHeadLock();
}

void XStoryAvatarChangeControl::SetPlayableTime(float pTime) const
{
    if (playableDirector)
        playableDirector->setTime(pTime);
}

void XStoryAvatarChangeControl::ShowFirst(bool shown) const
{
    Show(Above(avatar1timeline, 2), shown);
    Show(avatar1timeline, shown);
    Show(Above(avatar2timeline, 1), !shown);
}

void XStoryAvatarChangeControl::SetMode(std::int32_t mode) const
{
    ToEnd(playableDirector);
    ToEnd(m_directors[2]);
    ToStart(m_directors[0]);
    ToStart(m_directors[1]);
    ShowFirst(mode == 1);
    if (mode != 1)
        Show(avatar2timeline, true);
    Show(scale1timeline, false);
    Show(scale2timeline, false);
}

void XStoryAvatarChangeControl::PlayCreateRoleAnim2() const
{
    ToEnd(playableDirector);
    ToStart(m_directors[2]);
    ShowFirst(false);
    Show(avatar2timeline2, true);
}

void XStoryAvatarChangeControl::SetAnimationClip(const std::string& name, const Action<>& callback)
{
    if (playableDirector)
        SwapAnimation(*playableDirector, name, callback);
}

void XStoryAvatarChangeControl::SetOpenScale(bool b, std::int32_t mode, const std::string& name)
{
    FindClip(name); // an unknown one changes nothing
    Show(scale1timeline, b && mode == 1);
    Show(scale2timeline, b && mode != 1);
    Enlarge(b, name);
}

void XStoryAvatarChangeControl::ResetEnlarge()
{
    ToEnd(playableDirector);
    for (int i = 0; i < 3; ++i)
        ToEnd(m_directors[i]);
    ResetPos();
}

/*
 * Starts sounds on request, keeps them in a list with the oldest first, and hands them back to the
 * shared pool when they end. The overloads for a single sound take one from `GetGenAudioObject`,
 * start it, and only then place it in the world. `Update` regularly collects ended sounds in
 * `m_Temp`, reports each through `OnPlayEnd` and releases it. Since those callbacks may start,
 * remove or clear sounds, or destroy the group, the update checks its state again after each of
 * them.
 */
#include "client/scene/sound/XAudioGroup.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scene/sound/AudioPool.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetUtility;

REGISTER(XAudioGroup, Component)
{
    using Group = XAudioGroup;
    using Names = Group::Names;
    c.Field<&Group::isMulti>("isMulti");
    c.Field<&Group::isOnly>("isOnly");
    c.Field<&Group::audioMixerGroup>("audioMixerGroup");
    c.Callback<&Group::onAudioFinish>("onAudioFinish");
    c.Property<&Group::AudioCount>("AudioCount");
    c.Property<&Group::ActiveAudioCount>("ActiveAudioCount");
    // `Overload` picks one signature for each line, because the plain method name would be
    // ambiguous.
    c.Operation<Overload<const std::string&, float, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<AudioClip&, float, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<AudioClip&, Vector3, float, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const std::string&, Vector3, float, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const std::string&, int, float, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const Names&>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const Names&, float, bool, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<Overload<const Names&, int, float, bool, float>(&Group::PlayAudio)>("PlayAudio");
    c.Operation<&Group::OnCreate>("OnCreate");
    c.Operation<&Group::Pause>("Pause");
    c.Operation<&Group::UnPause>("UnPause");
    c.Operation<&Group::Clear>("Clear");
    c.Operation<&Group::RemoveAuido>("RemoveAuido");
    c.Operation<&Group::RemoveAuidoByName>("RemoveAuidoByName");
    c.Operation<&Group::RemoveAuidoByCguid>("RemoveAuidoByCguid");
    c.Operation<&Group::GetAuidoByName>("GetAuidoByName");
    c.Operation<&Group::GetPlaying>("GetPlaying");
    c.Operation<&Group::Delete>("Delete");
}

int XAudioGroup::ActiveAudioCount() const
{
    return static_cast<int>(
        std::ranges::count_if(m_AudioObjects, [](const auto& ao) { return !ao->IsActive(); }));
}

int XAudioGroup::PlayNamed(const std::string& assetName, float volume, float delay,
                           const std::function<void(XAudioObject&)>& place)
{
    // Checked before a sound is taken, so that a missing asset doesn't cost a group without
    // `isMulti` the sound that it plays now.
    if (!AssetManagement::FindsAsset(assetName))
        return -1;
    // The playing sound keeps its volume, delay and place; the new values are ignored.
    if (XAudioObject* playing = isOnly ? GetAuidoByName(assetName) : nullptr)
        return playing->playId;
    Ref<XAudioObject> sound = GetGenAudioObject();
    sound->Play(assetName, volume, delay);
    // Must come after `Play`, which makes the sound non-positional by setting its spatial blend to
    // 0.
    if (place)
        place(*sound);
    return sound->playId;
}

int XAudioGroup::PlayAudio(const std::string& assetName, float volume, float delay)
{
    return PlayNamed(assetName, volume, delay);
}

int XAudioGroup::PlayAudio(const std::string& assetName, Vector3 position, float volume, float delay)
{
    return PlayNamed(assetName, volume, delay, [&](XAudioObject& sound) { sound.Set3DPosition(position); });
}

int XAudioGroup::PlayAudio(const std::string& assetName, int cguid, float volume, float delay)
{
    // `Find` is a replaceable function that may be unset; then no entity can be found and the
    // result is -1.
    WorldEntity* entity = WorldEntity::Find ? WorldEntity::Find(cguid) : nullptr;
    if (!entity || !entity->transform())
        return -1;
    return PlayNamed(assetName, volume, delay,
                     [&](XAudioObject& sound) { sound.Set3DAttachEntity(*entity); });
}

int XAudioGroup::PlayAudio(AudioClip& clip, float volume, float delay)
{
    Ref<XAudioObject> sound = GetGenAudioObject();
    sound->Play(clip, volume, delay);
    return sound->playId;
}

int XAudioGroup::PlayAudio(AudioClip& clip, Vector3 position, float volume, float delay)
{
    int playId = PlayAudio(clip, volume, delay);
    // `GetGenAudioObject` appends the sound that it returns, so the last one is the sound just
    // started.
    m_AudioObjects.back()->Set3DPosition(position);
    return playId;
}

// Returns a released sound that is already in the list and has the group's settings, but isn't
// playing yet.
Ref<XAudioObject> XAudioGroup::GetGenAudioObject()
{
    Ref<XAudioObject> sound;
    // Without `isMulti` the oldest sound is reused directly, bypassing the pool. If it has lost
    // its scene object, the pool supplies another one, and the next update collects the lost one.
    if (!isMulti && !m_AudioObjects.empty() && m_AudioObjects.front()->gameObject())
    {
        sound = m_AudioObjects.front();
        m_AudioObjects.erase(m_AudioObjects.begin());
        // A pending end belongs to the earlier use and must not stop the new one.
        std::erase(m_Temp, sound);
        sound->Release();
    }
    else
        sound = AudioManager::audioPool()->Get();
    // `Release` has reset the mixer group and the loop flag, so they are set for every use.
    sound->setAudioMixerGroup(audioMixerGroup);
    sound->transform()->SetParent(transform());
    sound->audioSource()->loop = m_isLoop;
    m_AudioObjects.push_back(sound);
    return sound;
}

void XAudioGroup::Update()
{
    constexpr int c_period = 5; // frames
    // With a period of 5, frames 10 and 15 are checked and 11 to 14 are skipped. A group that was
    // emptied between checks returns here, so it doesn't reach `OnAllPlayEnd`.
    if (Clock::frameCount() % c_period != 0 || m_AudioObjects.empty())
        return;
    // Lets the loop notice that a callback has destroyed this group.
    const Ref<XAudioGroup> self = this;
    m_isCleared = false;
    // Adds to the sounds that `Delete` has put into `m_Temp` since the last check.
    CheckAudioObject();
    // Callbacks may start and remove sounds. Removed sounds leave this list, too.
    for (std::size_t left = m_Temp.size(); left > 0 && !m_Temp.empty(); --left)
    {
        // Taken off the list before the callback runs, since the callback may change `m_Temp`.
        Ref<XAudioObject> ended = m_Temp.front();
        m_Temp.erase(m_Temp.begin());
        if (!std::ranges::count(m_AudioObjects, ended))
            continue;
        // Each start gives a new id. If the callback replaces sound 7 by a new one in the same
        // object, the id becomes 8, and the sound must go on.
        const int playId = ended->playId;
        OnPlayEnd(*ended);
        if (!self || isDestroyPending())
            return;
        auto at = std::ranges::find(m_AudioObjects, ended);
        if (at != m_AudioObjects.end() && ended->playId == playId) // otherwise it was reused already
            Remove(at);
    }
    // A callback that has called `Clear` ended the sounds on purpose, which doesn't count as the
    // group running out.
    if (m_AudioObjects.empty() && !m_isCleared)
        OnAllPlayEnd();
}

void XAudioGroup::CheckAudioObject()
{
    // Appends without emptying `m_Temp` first, which would lose the sounds marked by `Delete`.
    std::ranges::copy_if(m_AudioObjects, std::back_inserter(m_Temp),
                         [](const auto& ao) { return ao->IsEnd() || !ao->IsActive(); });
}

void XAudioGroup::OnPlayEnd(XAudioObject& ao)
{
    // A sound started from a clip has no asset name and is reported without a value.
    onAudioFinish.Raise(ao.assetName().empty() ? std::nullopt : std::optional(ao.assetName()));
}

void XAudioGroup::Remove(Sounds::const_iterator at)
{
    // Keeps the sound alive once the list has dropped it. The iterator is invalid after the erase.
    Ref<XAudioObject> sound = *at;
    m_AudioObjects.erase(at);
    std::erase(m_Temp, sound);
    AudioManager::audioPool()->Release(sound);
}

void XAudioGroup::Pause()
{
    // An empty group keeps its pause state unchanged.
    if (m_AudioObjects.empty())
        return;
    m_isPauseState = true;
    for (const Ref<XAudioObject>& sound : m_AudioObjects)
        sound->Pause();
}

void XAudioGroup::UnPause()
{
    if (m_AudioObjects.empty())
        return;
    m_isPauseState = false;
    for (const Ref<XAudioObject>& sound : m_AudioObjects)
        sound->UnPause();
}

void XAudioGroup::Clear()
{
    m_isPauseState = false;
    // Tells an update that is running a callback not to call `OnAllPlayEnd`.
    m_isCleared = true;
    // Starts from the front again each time, as `Remove` invalidates iterators.
    while (!m_AudioObjects.empty())
        Remove(m_AudioObjects.begin());
}

void XAudioGroup::RemoveAuido(int count)
{
    for (; count > 0; --count)
    {
        // The sounds before that are gone already: with a count of 3 and two sounds, both are
        // removed and then this throws.
        if (m_AudioObjects.empty())
            throw std::out_of_range("The group \"" + name() + "\" has no sounds left to remove");
        Remove(m_AudioObjects.begin());
    }
}

void XAudioGroup::RemoveAuidoByName(const std::string& assetName)
{
    // Removes the oldest match only; others with the same name play on.
    auto at = std::ranges::find(m_AudioObjects, assetName, &XAudioObject::assetName);
    if (at != m_AudioObjects.end())
        Remove(at);
}

void XAudioGroup::RemoveAuidoByCguid(int cguid)
{
    // Also removes just the oldest match. Sounds that follow no entity have the id -1.
    auto at = std::ranges::find(m_AudioObjects, cguid, &XAudioObject::attachingEntityCguid);
    if (at != m_AudioObjects.end())
        Remove(at);
}

XAudioObject* XAudioGroup::GetAuidoByName(const std::string& assetName) const
{
    auto at = std::ranges::find(m_AudioObjects, assetName, &XAudioObject::assetName);
    return at == m_AudioObjects.end() ? nullptr : at->get();
}

bool XAudioGroup::GetPlaying(const std::string& assetName, Ref<XAudioObject>& playing) const
{
    // Overwritten with null when there is no such sound.
    playing = GetAuidoByName(assetName);
    return playing != nullptr;
}

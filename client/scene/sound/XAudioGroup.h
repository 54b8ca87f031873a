#pragma once

#include "client/scene/sound/XAudioObject.h"
#include "engine/objects/Action.h"

/// Group of sounds that share a group of the mixer. Holds the sounds that it has started until they end.
class XAudioGroup : public Component
{
    REGISTERED(XAudioGroup)

public:
    using Names = std::vector<std::string>;

    bool isMulti = false; ///< sounds overlap; otherwise a new sound replaces the oldest
    bool isOnly = false;  ///< a sound that plays already just continues
    Ref<MixerGroup> audioMixerGroup;
    Action<std::optional<std::string> /*assetName*/>
        onAudioFinish; ///< a sound has ended by itself; passes its asset name

    int AudioCount() const { return static_cast<int>(m_AudioObjects.size()); }
    /// Returns the inactive sounds, in spite of its name.
    int ActiveAudioCount() const;

    // Play one sound. Return the play id, or -1 without such an asset or entity.
    int PlayAudio(const std::string& assetName, float volume, float delay);
    int PlayAudio(AudioClip& clip, float volume, float delay);
    int PlayAudio(AudioClip& clip, Vector3 position, float volume, float delay);
    int PlayAudio(const std::string& assetName, Vector3 position, float volume, float delay);
    int PlayAudio(const std::string& assetName, int cguid, float volume, float delay);

    // Play several sounds one after another, in groups that support it.
    virtual void PlayAudio(const Names&) {}
    virtual void PlayAudio(const Names&, float /*volume*/, bool /*isloop*/, float /*startDelay*/) {}
    virtual void PlayAudio(const Names&, int /*cguid*/, float /*volume*/, bool /*isloop*/,
                           float /*startDelay*/)
    {
    }

    virtual void Pause();
    virtual void UnPause();
    /// Ends all sounds, without callbacks.
    virtual void Clear();
    /// Ends the oldest sounds. Logs an error when there are fewer.
    virtual void RemoveAuido(int count);
    virtual void RemoveAuidoByName(const std::string& assetName);
    virtual void RemoveAuidoByCguid(int cguid);
    /// Returns the oldest sound with that name, or null.
    virtual XAudioObject* GetAuidoByName(const std::string& assetName) const;
    bool GetPlaying(const std::string& assetName, Ref<XAudioObject>& playing) const;
    /// Marks the sound as ended for the next update.
    void Delete(XAudioObject& ao) { m_Temp.push_back(&ao); }

protected:
    /// Releases the sounds that have ended.
    void Update() override;
    void OnDestroy() override { onAudioFinish.Clear(); }

    virtual void CheckAudioObject();
    virtual void OnPlayEnd(XAudioObject& ao);
    /// Called when the group has become empty by itself.
    virtual void OnAllPlayEnd() {}

    bool m_isLoop = false; ///< setting for the next sounds
    bool m_isPauseState = false;

private:
    using Sounds = std::vector<Ref<XAudioObject>>;

    int PlayNamed(const std::string& assetName, float volume, float delay,
                  const std::function<void(XAudioObject&)>& place = {});
    Ref<XAudioObject> GetGenAudioObject();
    void Remove(Sounds::const_iterator at);

    bool m_isCleared = false; ///< in this update
    Sounds m_AudioObjects;    ///< the oldest first
    Sounds m_Temp;            ///< sounds to be released by the update
};

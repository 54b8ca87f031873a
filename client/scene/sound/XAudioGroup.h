#pragma once

#include "client/scene/sound/XAudioObject.h"
#include "engine/objects/Action.h"

/// Sounds that share a way through the mixer. It holds those that it has started until they end.
class XAudioGroup : public Component
{
    REGISTERED(XAudioGroup)

public:
    using Names = std::vector<std::string>;

    bool isMulti = false; ///< sounds overlap; else a new one takes the place of the oldest
    bool isOnly = false;  ///< a sound that it holds already just goes on
    Ref<MixerGroup> audioMixerGroup;
    Action<std::optional<std::string> /*assetName*/>
        onAudioFinish; ///< a sound has ended by itself; with its asset name

    int AudioCount() const { return static_cast<int>(m_AudioObjects.size()); }
    /// In spite of its name, those that are not active.
    int ActiveAudioCount() const;

    // One sound. Each gives its play id, or -1 when there is no such asset or entity.
    int PlayAudio(const std::string& assetName, float volume, float delay);
    int PlayAudio(AudioClip& clip, float volume, float delay);
    int PlayAudio(AudioClip& clip, Vector3 position, float volume, float delay);
    int PlayAudio(const std::string& assetName, Vector3 position, float volume, float delay);
    int PlayAudio(const std::string& assetName, int cguid, float volume, float delay);

    // Several in turn, in those groups that know how.
    virtual void PlayAudio(const Names&) {}
    virtual void PlayAudio(const Names&, float /*volume*/, bool /*isloop*/, float /*startDelay*/) {}
    virtual void PlayAudio(const Names&, int /*cguid*/, float /*volume*/, bool /*isloop*/,
                           float /*startDelay*/)
    {
    }

    virtual void Pause();
    virtual void UnPause();
    /// Ends all sounds, without a callback.
    virtual void Clear();
    /// Ends the oldest sounds. Asking for more than there are is an error, once they are gone.
    virtual void RemoveAuido(int count);
    virtual void RemoveAuidoByName(const std::string& assetName);
    virtual void RemoveAuidoByCguid(int cguid);
    /// The oldest one of that name; none when there is none.
    virtual XAudioObject* GetAuidoByName(const std::string& assetName) const;
    bool GetPlaying(const std::string& assetName, Ref<XAudioObject>& playing) const;
    /// Counts the sound as ended in the next sweep.
    void Delete(XAudioObject& ao) { m_Temp.push_back(&ao); }

protected:
    /// The sweep: takes back what has ended.
    void Update() override;
    void OnDestroy() override { onAudioFinish.Clear(); }

    virtual void CheckAudioObject();
    virtual void OnPlayEnd(XAudioObject& ao);
    /// Once each time the group empties by itself.
    virtual void OnAllPlayEnd() {}

    bool m_isLoop = false; ///< for the next sounds
    bool m_isPauseState = false;

private:
    using Sounds = std::vector<Ref<XAudioObject>>;

    int PlayNamed(const std::string& assetName, float volume, float delay,
                  const std::function<void(XAudioObject&)>& place = {});
    Ref<XAudioObject> GetGenAudioObject();
    void Remove(Sounds::const_iterator at);

    bool m_isCleared = false; ///< in this sweep
    Sounds m_AudioObjects;    ///< the oldest first
    Sounds m_Temp;            ///< those that the sweep is to take back
};

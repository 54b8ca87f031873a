#pragma once

#include "client/scene/sound/XAudioListGroup.h"
#include "engine/lua/LuaState.h"

/// Plays random entries of its list endlessly.
class XAudioRandomCycleGroup : public XAudioListGroup
{
    REGISTERED(XAudioRandomCycleGroup)

public:
    using XAudioListGroup::PlayAudio;
    // Replace the list. A chosen entry that plays already continues. The first sound starts after the delay, and is
    // repeated with `isloop`. The volume is always 1.
    void PlayAudio(const Names& assetNames) override;
    void PlayAudio(const Names& assetNames, float volume, bool isloop, float startDelay) override;
    void PlayAudio(const Names& assetNames, int cguid, float volume, bool isloop, float startDelay) override;
    void PlayAudio(const LuaTable& tab, float volume, bool isloop, float startDelay);
    void PlayAudio(const LuaTable& tab, int cguid, float volume, bool isloop, float startDelay);

    /// Returns whether there is an entry to play.
    bool IsValid(const Names& assetNames) const;
    void PlayNext(float delay);
    void PlayNext(int cguid, float delay); ///< follows a world entity
    void PlayIndex(int index, float delay);
    void PlayIndex(int index, int cguid, float delay);

protected:
    void OnAllPlayEnd() override;

private:
    /// Returns whether a new sound should start.
    bool Take(const Names& assetNames, bool isloop);
    /// Returns a random valid entry, or -1.
    int PickAny() const;
};

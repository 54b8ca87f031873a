#pragma once

#include "client/scene/sound/XAudioListGroup.h"
#include "engine/lua/LuaState.h"

/// Plays entries of its list, each picked at random, without end.
class XAudioRandomCycleGroup : public XAudioListGroup
{
    REGISTERED(XAudioRandomCycleGroup)

public:
    using XAudioListGroup::PlayAudio;
    // In place of the present list. When the entry picked plays already, it goes on. The first sound begins after the
    // delay and, with `isloop`, plays over and over. The volume is always 1.
    void PlayAudio(const Names& assetNames) override;
    void PlayAudio(const Names& assetNames, float volume, bool isloop, float startDelay) override;
    void PlayAudio(const Names& assetNames, int cguid, float volume, bool isloop, float startDelay) override;
    void PlayAudio(const LuaTable& tab, float volume, bool isloop, float startDelay);
    void PlayAudio(const LuaTable& tab, int cguid, float volume, bool isloop, float startDelay);

    /// Whether there is anything to play.
    bool IsValid(const Names& assetNames) const;
    void PlayNext(float delay);
    void PlayNext(int cguid, float delay); ///< at a world entity
    void PlayIndex(int index, float delay);
    void PlayIndex(int index, int cguid, float delay);

protected:
    void OnAllPlayEnd() override;

private:
    /// Whether a new sound is to begin.
    bool Take(const Names& assetNames, bool isloop);
    /// An entry that can be played; -1 when there is none.
    int PickAny() const;
};

#pragma once

#include "client/scene/sound/XAudioListGroup.h"

/// Plays its list in order, over and over.
class XAudioRepCycleGroup : public XAudioListGroup
{
    REGISTERED(XAudioRepCycleGroup)

public:
    using XAudioListGroup::PlayAudio;
    /// Replaces the list. An entry that plays already continues.
    void PlayAudio(const Names& assetNames) override;
    void PlayNext();
    void PlayIndex(int index);
    bool GetAudioPauseState() const { return m_isPauseState; }

protected:
    void OnAllPlayEnd() override { PlayNext(); }
};

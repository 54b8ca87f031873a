#pragma once

#include "client/scene/sound/XAudioListGroup.h"

/// Plays its list once, in order, as a guide's lines. More names go to its end.
class XAudioQueueGroup : public XAudioListGroup
{
    REGISTERED(XAudioQueueGroup)

public:
    using XAudioListGroup::PlayAudio;
    void PlayAudio(const Names& assetNames) override;
    /// One list after the other.
    Names SetAssetNames(const Names& a, const Names& b) const;
    void PlayNext() { PlayIndex(m_CurrPlayIndex + 1); }
    /// An index outside the list ends the queue.
    void PlayIndex(int index);

protected:
    void OnAllPlayEnd() override;
};

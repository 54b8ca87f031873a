#pragma once

#include "client/scene/sound/XAudioListGroup.h"

/// Plays its list once, in order, such as the lines of a guide. Further names are appended.
class XAudioQueueGroup : public XAudioListGroup
{
    REGISTERED(XAudioQueueGroup)

public:
    using XAudioListGroup::PlayAudio;
    void PlayAudio(const Names& assetNames) override;
    /// Appends a list.
    Names SetAssetNames(const Names& a, const Names& b) const;
    void PlayNext() { PlayIndex(m_CurrPlayIndex + 1); }
    /// An index outside the list ends the queue.
    void PlayIndex(int index);

protected:
    void OnAllPlayEnd() override;
};

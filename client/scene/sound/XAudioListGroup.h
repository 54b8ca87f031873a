#pragma once

#include "client/scene/sound/XAudioGroup.h"

/// Base of groups that play a list of assets one after another. Empty names and missing assets are skipped.
class XAudioListGroup : public XAudioGroup
{
    REGISTERED(XAudioListGroup)

public:
    using XAudioGroup::PlayAudio;
    /// Also clears the list, so that a later sound doesn't continue it. Keeps the list that `SwitchPlayAudio` has
    /// stored.
    void Clear() override;

    /// Plays another list, and stores the present one.
    void SwitchPlayAudio(const Names& assetNames);
    /// Continues the stored list, if there is one.
    void ResetOldPlay();

protected:
    /// Returns whether the current entry's sound still exists.
    bool HoldsCurrent() const;
    bool IsInList(int index) const { return index >= 0 && index < static_cast<int>(m_AssetNames.size()); }

    Names m_AssetNames;
    int m_CurrPlayIndex = 0; ///< -1 for no entry

private:
    std::optional<Names> m_OldAssetNames;
    int m_OldCurrPlayIndex = 0;
};

#pragma once

#include "client/scene/sound/XAudioGroup.h"

/// Base of the groups that play a list of assets, one after another. Empty names, and those of which there is no
/// asset, are passed over.
class XAudioListGroup : public XAudioGroup
{
    REGISTERED(XAudioListGroup)

public:
    using XAudioGroup::PlayAudio;
    /// With its list, which the end of a later sound would go on with. What `SwitchPlayAudio` remembers stays.
    void Clear() override;

    /// Plays another list, and remembers the present one.
    void SwitchPlayAudio(const Names& assetNames);
    /// Goes back to the remembered list, if there is one.
    void ResetOldPlay();

protected:
    /// Whether the current entry's sound is still there.
    bool HoldsCurrent() const;
    bool IsInList(int index) const { return index >= 0 && index < static_cast<int>(m_AssetNames.size()); }

    Names m_AssetNames;
    int m_CurrPlayIndex = 0; ///< -1 for none

private:
    std::optional<Names> m_OldAssetNames;
    int m_OldCurrPlayIndex = 0;
};

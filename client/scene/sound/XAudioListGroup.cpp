/*
 * Keeps the state that groups with a list of assets share: the list, the current index, and one
 * stored list to go back to. Derived groups decide in their `PlayAudio` how a list is played.
 */
#include "client/scene/sound/XAudioListGroup.h"

#include "engine/objects/Register.h"

REGISTER(XAudioListGroup, XAudioGroup)
{
    c.Operation<&XAudioListGroup::SwitchPlayAudio>("SwitchPlayAudio");
    c.Operation<&XAudioListGroup::ResetOldPlay>("ResetOldPlay");
}

void XAudioListGroup::Clear()
{
    XAudioGroup::Clear();
    m_AssetNames.clear();
    m_CurrPlayIndex = -1;
    m_isLoop = false;
}

void XAudioListGroup::SwitchPlayAudio(const Names& assetNames)
{
    // Stored before `PlayAudio`, which may change both the list and the index.
    m_OldAssetNames = m_AssetNames;
    m_OldCurrPlayIndex = m_CurrPlayIndex;
    PlayAudio(assetNames);
}

void XAudioListGroup::ResetOldPlay()
{
    if (!m_OldAssetNames)
        return;
    m_CurrPlayIndex = m_OldCurrPlayIndex;
    // Empties the store before playing, so that a second call does nothing.
    PlayAudio(*std::exchange(m_OldAssetNames, std::nullopt));
}

bool XAudioListGroup::HoldsCurrent() const
{
    // The range check comes first, because -1 would become a huge index. The search goes by name,
    // so another sound of the same asset counts as well.
    return IsInList(m_CurrPlayIndex) &&
           GetAuidoByName(m_AssetNames[static_cast<std::size_t>(m_CurrPlayIndex)]);
}

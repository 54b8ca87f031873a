#pragma once

#include "client/avatar/parts/XAvatar.h"
#include "engine/rendering/gui/Gui.h"

/// A character in a test scene, with buttons that dress it.
class XAvatarTest : public Component, public GuiHook
{
    REGISTERED(XAvatarTest)

public:
    std::vector<std::string> bodys{"n_bh_tpose.prefab", "n_blxr_tpose.prefab", "n_ce_tpose.prefab",
                                   "m_1jzq_tpose.prefab"};
    std::vector<std::string> hairs{"z_zs_tou_skin.prefab", "z_qs_yysz_tou_skin.prefab",
                                   "z_qs_wlsz_tou_skin.prefab"};

    RirUdero::XAvatar* avatar() const { return xavatar; }

    void OnGui() override;

protected:
    void Start() override;

private:
    void Dress();

    Ref<RirUdero::XAvatar> xavatar;
    // The next entry of each list.
    std::int32_t bodyIdx = 0, hairidx = 0;
};

/// Keys for the character on its own object: U and I set the quality of its skin, O shows and hides the effects of its
/// parts, K turns another way of moving on and off.
class XAvatarTestQuality : public Component
{
    REGISTERED(XAvatarTestQuality)

public:
    bool effectVisible = true;
    std::int32_t bodyType = -1;            ///< whose effects; -1 for all
    bool isexName = false;                 ///< the other way of moving is on
    std::vector<std::string> bodys, hairs; ///< kept for its authors

protected:
    void Start() override;
    void Update() override;

private:
    Ref<RirUdero::XAvatar> xavatar;
};

// uses client/avatar
// 200 characters that cast shadows, a character that changes from one outfit into another, and one that fades.

#include "bench/Measure.h"
#include "bench/Wardrobe.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "engine/io/Text.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"

#include <cstdio>

using namespace RirUdero;
using Skin = XAvatarPart::BodyPartSkinType;

namespace
{
// The two outfits share no name: one is man_tpose with skin0 to skin5, the other woman_tpose with
// skin6 to skin11. Each change therefore replaces the skeleton and all six skins.
void Dress(XAvatar& avatar, bool isOther)
{
    auto& body = static_cast<XAvatarBodyPart&>(*avatar.AddPart(XAvatar::bodyType));
    body.setAssetName(isOther ? "woman_tpose.prefab" : "man_tpose.prefab");
    for (int i = 0; i < 6; ++i)
        body.SetSkinName(static_cast<Skin>(i), Format("skin{0}.prefab", i + (isOther ? 6 : 0)));
}
} // namespace

int main()
{
    const auto templates = Wardrobe::Make();
    auto* avatar = SceneObject::Make("avatar")->AddComponent<XAvatar>();
    bool isOther = false;
    const auto frames = []
    {
        Frame::Run(0.02);
        Frame::Run(0.02);
    };
    const auto change = [&]
    {
        Dress(*avatar, isOther = !isOther);
        frames();
    };
    // Twice, so that both outfits have been worn once before the timing and later changes can draw
    // on the pools.
    change();
    change();
    // A change includes two frames, so the cost of two bare frames is taken off.
    const double seconds = SecondsFor(change) - SecondsFor(frames);
    std::printf("another skeleton and six skins of %d bones: %.0f us, of 33,333 in a frame\n",
                Wardrobe::c_bones, seconds * 1e6);
    // Looks at the slot dressed last, with i at 5: it must show skin5, or skin11 for the other
    // outfit.
    const std::string& last = avatar->bodyPart()->skinPartInofs[Skin::Armor]->curAssetName;
    const bool isDressed = last == (isOther ? "skin11.prefab" : "skin5.prefab");
    ReportCount("skins that did not come out of pools", isDressed ? 0 : 1, 0);

    const int parts = 18;
    // With the body these make the 19 parts of the fade.
    for (int type = 100; type < 100 + parts; ++type)
        avatar->AddPart(type)->setAssetName("skin0.prefab");
    frames();
    std::printf("a fade over %d parts: %.0f us\n", parts + 1,
                SecondsFor([&] { avatar->Material_SetFade(0, 1, 0, -1, false, false); }) * 1e6);
    // Gone before the casters are timed, so it adds nothing to their frames.
    DestroyNow(avatar->sceneObject());

    const Ref<Mesh> mesh = Wardrobe::Triangle();
    XProjShadow* shadow = XProjShadow::scene();
    std::vector<SkinnedMeshRenderer*> casters;
    for (int i = 0; i < 200; ++i)
    {
        SceneObject* object = SceneObject::Make("caster");
        // Integer division makes rows of 20: caster 45 stands at x 5, z 2.
        object->transform()->setPosition({i % 20, 0, i / 20});
        casters.push_back(object->AddComponent<SkinnedMeshRenderer>());
        casters.back()->setSharedMesh(mesh);
    }
    frames();
    const auto frame = [] { Frame::Run(0.02); };
    // Measured with the casters present but not yet added, so the difference is the shadows alone.
    const double without = SecondsFor(frame);
    for (SkinnedMeshRenderer* caster : casters)
        shadow->AddCast(caster->id(), caster, 2, caster->transform());
    frames();
    std::printf("200 shadow casters: %.0f us a frame, drawing left out\n",
                (SecondsFor(frame) - without) * 1e6);
    ReportAllocations("200 shadow casters", AllocationsOf(frame));
    return Verdict();
}

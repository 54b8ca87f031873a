/*
 * Maps layer names to the numbers 0 to 31 and back through a fixed table, and keeps which pairs of
 * layers ignore each other. That relation is one 32-bit mask per layer, always written for both
 * directions, so a query reads a single mask. A function added to the Reset phase of the frame
 * clears all the masks.
 */
#include "engine/objects/Layers.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"

#include <array>

namespace
{
// Content stores the numbers of some of these, so their order never changes.
const std::array<std::string, 32> c_names{"Default",       "TransparentFX",
                                          "IgnoreRaycast", "UIHide",
                                          "Water",         "UI",
                                          "UIModel",       "GUI3DX",
                                          "Entity",        "",
                                          "GMEntityLayer", "EtTrigger",
                                          "Floor",         "floor",
                                          "Wall",          "WaterSurface",
                                          "JumpPoint",     "FightEffect",
                                          "ShadowsCast",   "ShadowsReceive",
                                          "Particle_High", "Particle_Mid",
                                          "Particle_Low",  "Particle_SHide"};

std::array<std::uint32_t, 32> s_ignored{};
const AtStart s_forgets = [] { Frame::Add(Phase::Reset, [] { s_ignored = {}; }); };
} // namespace

int Layers::Find(std::string_view name)
{
    // Case counts: "Floor" gives 12, "floor" gives 13.
    for (int i = 0; i < 32; ++i)
        if (!name.empty() && c_names[i] == name)
            return i;
    return -1;
}

const std::string& Layers::Name(int layer)
{
    return c_names[layer & 31];
}

void Layers::SetIgnored(int a, int b, bool ignored)
{
    // For layers 3 and 5 this writes bit 5 of mask 3 and bit 3 of mask 5.
    for (auto [from, to] : {std::pair(a & 31, b & 31), std::pair(b & 31, a & 31)})
        s_ignored[from] = ignored ? s_ignored[from] | 1u << to : s_ignored[from] & ~(1u << to);
}

bool Layers::Ignored(int a, int b)
{
    return s_ignored[a & 31] >> (b & 31) & 1;
}

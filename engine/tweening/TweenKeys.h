#pragma once

#include <array>
#include <map>
#include <optional>

class Counted;
class Tween;

/// Index of tweens by key: an object, or a component and its object.
namespace TweenKeys
{
using Map = std::multimap<const Counted*, Tween*>;
using Places = std::array<std::optional<Map::iterator>, 2>;

Map& All();
void Enter(Tween& tween, const Counted* key, Places& places);
void Leave(Places& places);
} // namespace TweenKeys

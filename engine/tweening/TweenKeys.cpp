#include "engine/tweening/TweenKeys.h"

#include "engine/objects/SceneObject.h"

TweenKeys::Map& TweenKeys::All()
{
    static Map& s_all =
        *new Map; // tweens that still run at the program's end leave it later than it would go
    return s_all;
}

void TweenKeys::Enter(Tween& tween, const Counted* key, Places& places)
{
    Leave(places);
    if (!key)
        return;
    places[0] = All().emplace(key, &tween);
    if (auto* component = dynamic_cast<const Component*>(key); component && component->sceneObject())
        places[1] = All().emplace(component->sceneObject(), &tween);
}

void TweenKeys::Leave(Places& places)
{
    for (auto& place : places)
        if (place)
            All().erase(*std::exchange(place, {}));
}

/*
 * Ages the existing ghosts in each fixed step, and while `creating` is set adds another whenever
 * the interval has passed. It does nothing without a target renderer, which `OnCreate` looks for
 * among the children and `SetSpriteRenderer` can replace. The list of ghosts ties their scene
 * objects to this component, which destroys them when it ends.
 */
#include "client/minigame/SpriteGhostCreator.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(SpriteGhostCreator, Component)
{
    using Creator = SpriteGhostCreator;
    c.Field<&Creator::targetSpriteRenderer>("targetSpriteRenderer");
    c.Field<&Creator::creating>("creating");
    c.Field<&Creator::createInterval>("createInterval");
    c.Field<&Creator::ghostLifetime>("ghostLifetime");
    c.Field<&Creator::ghostColor>("ghostColor");
    c.Operation<&Creator::SetSpriteRenderer>("SetSpriteRenderer");
}

void SpriteGhostCreator::OnCreate()
{
    targetSpriteRenderer = sceneObject()->GetComponentInChildren<SpriteRenderer>();
}

void SpriteGhostCreator::OnDestroy()
{
    for (const Ghost& ghost : ghosts)
        if (ghost.gameObject)
            ::Destroy(ghost.gameObject);
}

void SpriteGhostCreator::FixedUpdate()
{
    if (!targetSpriteRenderer)
        return;
    const auto step = static_cast<float>(Clock::fixedStep());
    std::erase_if(ghosts,
                  [&](Ghost& ghost)
                  {
                      // Tested before the division below, so a ghost with a lifetime of 0 is
                      // removed without dividing by zero.
                      if (!(ghost.counter > 0))
                      {
                          if (ghost.gameObject)
                              ::Destroy(ghost.gameObject);
                          return true;
                      }
                      ghost.counter -= step;
                      // Replaces the alpha of `ghostColor`: with a lifetime of 0.5 and 0.25 s left
                      // it is 0.5.
                      if (ghost.renderer)
                          ghost.renderer->color.a = ghost.counter / ghost.duration;
                      return false;
                  });
    // Counts on while `creating` is off, so after a long pause the first ghost appears in the
    // first step that finds it on.
    counter += step;
    if (counter >= createInterval && creating)
    {
        counter = 0;
        MakeGhost();
    }
}

void SpriteGhostCreator::MakeGhost()
{
    const Transform& from = *targetSpriteRenderer->transform();
    SceneObject* object = SceneObject::Make("Ghost");
    object->transform()->setPosition(from.position());
    object->transform()->setRotation(from.rotation());
    object->transform()->setLocalScale(from.localScale());
    auto* copy = object->AddComponent<SpriteRenderer>();
    copy->setSprite(targetSpriteRenderer->sprite());
    copy->color = ghostColor;
    // One below the original, which is therefore drawn over its ghosts.
    copy->sortingOrder = targetSpriteRenderer->sortingOrder - 1;
    ghosts.push_back({object, copy, ghostLifetime, ghostLifetime});
}

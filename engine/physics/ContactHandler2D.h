#pragma once

#include "engine/physics/Collider2D.h"

/// Two solid colliders that touch, as one of them hears of it.
struct Contact2D
{
    Ref<Collider2D> collider; ///< the other one
    bool enabled = true;      ///< false when an effector lets the two pass

    REGISTERED_VALUE(Contact2D)
};

/// For components that want to hear what the 2D colliders of their object or body meet. At least one of the two
/// has a body.
class ContactHandler2D
{
public:
    virtual ~ContactHandler2D() = default;
    virtual void OnCollisionEnter2D(const Contact2D& /*contact*/) {}
    virtual void OnCollisionStay2D(const Contact2D& /*contact*/) {} ///< in each further step
    virtual void OnCollisionExit2D(const Contact2D& /*contact*/) {}
    virtual void OnTriggerEnter2D(Collider2D& /*other*/) {}
    virtual void OnTriggerExit2D(Collider2D& /*other*/) {}
};

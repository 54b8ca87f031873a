#pragma once

#include "engine/physics/Collider2D.h"

/// Contact of two solid colliders, as one of them is notified of it.
struct Contact2D
{
    Ref<Collider2D> collider; ///< the other collider
    bool enabled = true;      ///< false when an effector lets the two pass through each other

    REGISTERED_VALUE(Contact2D)
};

/// Interface of components that are notified of contacts of the 2D colliders of their object or body. At
/// least one of the two colliders has a body.
class ContactHandler2D
{
public:
    virtual ~ContactHandler2D() = default;
    virtual void OnCollisionEnter2D(const Contact2D& /*contact*/) {}
    virtual void OnCollisionStay2D(const Contact2D& /*contact*/) {} ///< in each further fixed step
    virtual void OnCollisionExit2D(const Contact2D& /*contact*/) {}
    virtual void OnTriggerEnter2D(Collider2D& /*other*/) {}
    virtual void OnTriggerExit2D(Collider2D& /*other*/) {}
};

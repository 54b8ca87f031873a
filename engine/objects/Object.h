#pragma once

#include "engine/objects/Class.h"

/// Base of scene objects, components and assets: an id and a name.
class Object : public Counted
{
    REGISTERED(Object)

public:
    Object() : m_id(++s_lastId) {}
    /// A copy has an id of its own.
    Object(const Object& other) : Counted(other), hidden(other.hidden), m_id(++s_lastId) {}
    Object& operator=(const Object& other)
    {
        hidden = other.hidden;
        return *this;
    }

    /// Positive and never used again.
    int id() const { return m_id; }
    virtual const std::string& name() const = 0;
    virtual void setName(std::string name) = 0;

    /// Name, for scripts that convert an object to text.
    const std::string& ToString() const { return name(); }

    bool hidden = false; ///< stored for tools; has no effect

protected:
    /// Takes over the id and the references of an object that this one replaces.
    void TakeIdentity(Object& from)
    {
        std::swap(m_id, from.m_id);
        TakeReferences(from);
    }

private:
    static std::atomic<int> s_lastId;
    int m_id;
};

/// Object without a scene: a texture, a clip, a template, a record from a bundle.
class Asset : public Object
{
    REGISTERED(Asset)

public:
    const std::string& name() const override { return m_name; }
    void setName(std::string name) override { m_name = std::move(name); }

    /// Called after content or JSON has set the fields, and before they are written.
    virtual void OnAfterRead() {}
    virtual void OnBeforeWrite() {}

private:
    std::string m_name;
};

/// Destroys the object in the last phase of the frame, or after a delay in seconds of game time. Until then
/// it works as before, but look-ups skip it.
void Destroy(Object* object, float delay = 0);
/// Destroys the object now. All references read as null; the memory is freed at the frame's end.
void DestroyNow(Object* object);

#pragma once

#include "engine/objects/Class.h"

/// Base of scene objects, components and assets: an id and a name.
class Object : public Counted
{
    REGISTERED(Object)

public:
    Object() : m_id(++s_lastId) {}
    /// A copy is an object of its own.
    Object(const Object& other) : Counted(other), hidden(other.hidden), m_id(++s_lastId) {}
    Object& operator=(const Object& other)
    {
        hidden = other.hidden;
        return *this;
    }

    /// Positive, and never used twice.
    int id() const { return m_id; }
    virtual const std::string& name() const = 0;
    virtual void setName(std::string name) = 0;

    /// As text, an object is its name.
    const std::string& ToString() const { return name(); }

    bool hidden = false; ///< stored for tools; changes nothing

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

/// An object that stands on its own: a texture, a clip, a template, a record out of a bundle.
class Asset : public Object
{
    REGISTERED(Asset)

public:
    const std::string& name() const override { return m_name; }
    void setName(std::string name) override { m_name = std::move(name); }

    /// Runs after content or JSON has set the fields, and before they are written.
    virtual void OnAfterRead() {}
    virtual void OnBeforeWrite() {}

private:
    std::string m_name;
};

/// Ends the object in the last phase of the frame, or after so many seconds of game time. Until then it
/// works as before, but look-ups pass over it.
void Destroy(Object* object, float delay = 0);
/// Runs the callbacks and empties every reference before it returns. The memory goes at the frame's end.
void DestroyNow(Object* object);

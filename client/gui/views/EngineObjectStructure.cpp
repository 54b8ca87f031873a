/*
 * Registers the list of named widgets and its entries. Each field is available under its member
 * name and again under a plain name marked for reading.
 */
#include "client/gui/views/EngineObjectStructure.h"

#include "engine/objects/Register.h"

REGISTER(EngineObjectStructure::EngineObject)
{
    using EngineObject = EngineObjectStructure::EngineObject;
    c.Field<&EngineObject::m_Name>("m_Name");
    c.Field<&EngineObject::m_Target>("m_Target");
    c.Field<&EngineObject::m_Component>("m_Component");
    // Refers to the same member as "m_Name" above, so both names show one value; the next two
    // lines do likewise.
    c.Field<&EngineObject::m_Name>("name", Marks::Read);
    c.Field<&EngineObject::m_Target>("target", Marks::Read);
    c.Field<&EngineObject::m_Component>("component", Marks::Read);
}

REGISTER(EngineObjectStructure)
{
    c.Field<&EngineObjectStructure::m_EngineObjects>("m_EngineObjects");
    c.Field<&EngineObjectStructure::m_EngineObjects>("engineObjects", Marks::Read);
}

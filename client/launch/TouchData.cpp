#include "client/launch/TouchData.h"

#include "engine/objects/Register.h"

REGISTER(TouchData)
{
    c.Field<&TouchData::touch>("touch");
    c.Field<&TouchData::timeStamp>("timeStamp");
}

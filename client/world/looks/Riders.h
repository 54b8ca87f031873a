#pragma once

namespace RirUdero
{
class GMEntity;

/// Keeps those who ride on the entity's mount on their seats. They stay with a body that is hidden or changes meanwhile.
void SeatRiders(const GMEntity& carrier);

} // namespace RirUdero

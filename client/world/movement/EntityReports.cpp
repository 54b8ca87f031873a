// Movement messages to the server.

#include "client/net/LuaSerialization.h"
#include "client/world/movement/Mover.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;
using Request = Network::LuaSerialization;

// Builds an entity's movement messages and sends them to the server, on a script's call or at an
// interval. Messages about the local player go through SendMove, and those that name an entity go
// through SendEntityMove, which puts m_EntityId2Server in front. A tagged message is a list of
// three vectors whose first x holds one of the tags below, so the server must know the same
// values. Update and UpdateTrail add up frame time in the shared m_Move_LastSendTime, and Send
// sets it back to zero before it lets the mover report.
constexpr float MOVE_SERVER_TAG_BEGIN_HV = -9999;
constexpr float MOVE_SERVER_TAG_END_HV = -9998;
constexpr float MOVE_SERVER_TAG_POS_IMMEDIATE = -9988;
constexpr float MOVE_SERVER_TAG_POS_IMMEDIATE_EX = -9959;
constexpr float MOVE_SERVER_TAG_POS_NEXT = -9979;
constexpr float JUMP_SERVER_TAG_DIR_CURRENT = -9969;

REGISTER(SJumpInfo)
{
    using J = SJumpInfo;
    c.Alias("RirUdero::GMEntity::SJumpInfo");
    c.Field<&J::point>("point");
    c.Field<&J::step>("step");
    c.Field<&J::code>("code");
    c.Field<&J::direction>("direction");
    c.Field<&J::jType>("jType");
    c.Field<&J::extend>("extend");
    c.Field<&J::solekey>("solekey");
    c.Field<&J::corners>("corners");
}

EXTEND(GMEntity)
{
    using R = EntityReports;
    Through<&GMEntity::movement, &EntityMovement::reports> reports(c);
    reports.Operation<&R::SetEntityId2Server>("SetEntityId2Server");
    reports.Field<&R::moveSendInterval>("moveSendInterval");
    reports.Field<&R::moveSendPathInterval>("moveSendPathInterval");
    reports.Operation<Overload<float, float, float>(&R::Move_SendPos2Server)>("Move_SendPos2Server");
    reports.Operation<Overload<const std::vector<Vector3>&>(&R::Move_SendPos2Server)>("Move_SendPos2Server");
    reports.Operation<&R::Move_SendCurPos2Server>("Move_SendCurPos2Server");
    reports.Operation<&R::Move_SendCurDirAndPos2Server>("Move_SendCurDirAndPos2Server");
    reports.Operation<&R::Move_SendCurDirAndPos2ServerImmediate>("Move_SendCurDirAndPos2ServerImmediate");
    reports.Operation<&R::Move_SendCurDirAndPos2ServerImmediateEX>("Move_SendCurDirAndPos2ServerImmediateEX");
    reports.Operation<&R::Move_SendNextPathPoint2Server>("Move_SendNextPathPoint2Server");
    reports.Operation<&R::Move_SendNextPathPointSync2Server>("Move_SendNextPathPointSync2Server");
    reports.Operation<&R::Move_SendDirction2Server>("Move_SendDirction2Server");
    reports.Operation<&R::Move_SendPos2ServerOtherEntity>("Move_SendPos2ServerOtherEntity");
    reports.Operation<&R::Jump_SendPos2Server>("Jump_SendPos2Server");
    reports.Operation<&R::Jump_SendCurDir2Server>("Jump_SendCurDir2Server");
    c.Constant("MOVE_SERVER_TAG_BEGIN_HV", MOVE_SERVER_TAG_BEGIN_HV);
    c.Constant("MOVE_SERVER_TAG_END_HV", MOVE_SERVER_TAG_END_HV);
    c.Constant("MOVE_SERVER_TAG_POS_IMMEDIATE", MOVE_SERVER_TAG_POS_IMMEDIATE);
    c.Constant("MOVE_SERVER_TAG_POS_IMMEDIATE_EX", MOVE_SERVER_TAG_POS_IMMEDIATE_EX);
    c.Constant("MOVE_SERVER_TAG_POS_NEXT", MOVE_SERVER_TAG_POS_NEXT);
    c.Constant("JUMP_SERVER_TAG_DIR_CURRENT", JUMP_SERVER_TAG_DIR_CURRENT);
}

namespace
{
/// Swaps y and z, since the server's third coordinate is the height.
void Write(Vector3 vector)
{
    // The vector (1, 2, 3) goes out as 1, 3, 2. Angles pass through here as well, so a yaw in y
    // also travels third.
    Request::WriteFloat(vector.x);
    Request::WriteFloat(vector.z);
    Request::WriteFloat(vector.y);
}

void Write(std::span<const Vector3> vectors)
{
    // The size goes first because the number of vectors varies; an empty list still writes a 0.
    Request::WriteSize(static_cast<std::int32_t>(vectors.size()));
    for (const Vector3 vector : vectors)
        Write(vector);
}

void Write(const EntityId2Server& who)
{
    // The order and widths are part of the message format. The casts keep the low 8 bits of type
    // and the low 16 bits of typeEx2.
    Request::WriteByte(static_cast<std::uint8_t>(who.type));
    Request::WriteInt(who.typeEx);
    Request::WriteShort(static_cast<std::int16_t>(who.typeEx2));
    Request::WriteInt(who.id);
}

void SendMove(std::span<const Vector3> vectors)
{
    // Declared before the first write and alive until after Send, so that it spans the whole
    // message.
    const Request::SetAside own;
    Write(vectors);
    Request::Send("IMap", "move");
}

void SendEntityMove(const EntityId2Server& who, std::span<const Vector3> vectors)
{
    const Request::SetAside own;
    Write(who);
    Write(vectors);
    Request::Send("IMap", "entityMove");
}

std::string NameOf(MoveMode mode)
{
    // Searches the constants registered for the enum by value, so a mode that was not registered
    // yields an empty name.
    for (const auto& [name, value] : ClassOf<MoveMode>().constants())
        if (value == Value(std::int64_t(mode)))
            return std::string(name);
    return {};
}

std::string NameOf(const GMEntity& entity)
{
    return entity.gameObject() ? entity.gameObject()->name() : "";
}

Vector3 AnglesOf(const GMEntity& entity)
{
    return entity.gameObject() ? entity.transform()->localEulerAngles() : c_zero;
}

// Logs and nothing more: the caller still sends the message. The comparison is exact, so (0, 0.01,
// 0) passes without a log entry.
void CheckNotOrigin(Vector3 place, std::string_view sender, MoveMode mode)
{
    if (place == c_zero)
        Log::Error("GMEntity_Move_Sync." + std::string(sender) + NameOf(mode));
}
} // namespace

void EntityReports::Move_SendPos2Server(float x, float y, float z)
{
    if (!m_entity.IsLocalPlayer())
        return Log::Error("Move_SendPos2Server ");
    const Vector3 place(x, y, z);
    CheckNotOrigin(place, "Move_SendPos2Server(float x, float y, float z). 同步 0,0,0位置给服务器",
                   m_entity.movement.moveMode());
    // A list of one vector without a tag, viewed in place as a span over the local variable.
    SendMove({&place, 1});
}

void EntityReports::Move_SendPos2Server(const std::vector<Vector3>& posList)
{
    if (!m_entity.IsLocalPlayer())
        return Log::Error(Format("非本机玩家调用异常Move_SendPos2Server {0}", NameOf(m_entity)));
    // Looks at the last point alone, and needs the test because back() on an empty vector is
    // undefined. An empty list is still sent, with size 0.
    if (!posList.empty())
        CheckNotOrigin(posList.back(), "Move_SendPos2Server(List<Vector3> posList). 同步 0,0,0位置给服务器",
                       m_entity.movement.moveMode());
    SendMove(posList);
}

// Has no check for the local player, since the message names its entity through m_EntityId2Server.
void EntityReports::Move_SendPos2ServerOtherEntity(const std::vector<Vector3>& posList)
{
    SendEntityMove(m_EntityId2Server, posList);
}

void EntityReports::Move_SendCurPos2Server(bool isLocal)
{
    // The tagged messages use the local position; here the caller chooses between local and world.
    const Vector3 at = isLocal ? m_entity.localPosition() : m_entity.worldPosition();
    Move_SendPos2Server(at.x, at.y, at.z);
}

/// Sends the tag, by which the server reads `second`, and the entity's position.
void EntityReports::SendTagged(float tag, float flag, Vector3 second, const char* name)
{
    if (!m_entity.IsLocalPlayer())
        return Log::Error(Format("非本机玩家调用异常Move_SendPos2Server {0}", NameOf(m_entity)));
    // A null name skips the check, as for jump directions and the synchronised path point.
    if (name)
        CheckNotOrigin(m_entity.localPosition(), name, m_entity.movement.moveMode());
    // Write swaps y and z, so the flag arrives third in its vector: tag -9998 with flag 1 goes out
    // as -9998, 0, 1.
    SendMove(std::array{Vector3(tag, flag, 0), second, m_entity.localPosition()});
}

void EntityReports::Move_SendCurDirAndPos2Server(bool isStop)
{
    // Sends the rotation the body is turning to, not the one it has halfway through the turn; when
    // it is not turning, target() gives its present rotation.
    SendTagged(isStop ? MOVE_SERVER_TAG_END_HV : MOVE_SERVER_TAG_BEGIN_HV,
               m_entity.movement.surroundings.useAxisYMove ? 1.0f : 0.0f,
               ToEuler(m_entity.movement.turn.target()),
               "Move_SendCurDirAndPos2Server. 同步 0,0,0 位置给服务器 ");
}

void EntityReports::Move_SendCurDirAndPos2ServerImmediate(bool syncDir)
{
    // Takes the angles the body has now, unlike Move_SendCurDirAndPos2Server, which takes those it
    // is turning to.
    SendTagged(MOVE_SERVER_TAG_POS_IMMEDIATE, 0, AnglesOf(m_entity),
               "Move_SendCurDirAndPos2ServerImmediate. 同步 0,0,0位置给服务器");
    // The direction follows as a message of its own, after the position.
    if (syncDir)
        Move_SendDirction2Server();
}

void EntityReports::Move_SendCurDirAndPos2ServerImmediateEX(bool syncDir)
{
    SendTagged(MOVE_SERVER_TAG_POS_IMMEDIATE_EX, 0, AnglesOf(m_entity),
               "Move_SendCurDirAndPos2ServerImmediateEX. 同步 0,0,0位置给服务器");
    if (syncDir)
        Move_SendDirction2Server();
}

void EntityReports::Jump_SendCurDir2Server(Vector3 dir)
{
    SendTagged(JUMP_SERVER_TAG_DIR_CURRENT, 0, dir, nullptr);
}

// Sends the same three vectors for either kind of entity. The local player's go out as "move", any
// other entity's as "entityMove" behind its identity and without the check for the origin.
void EntityReports::SendNextPoint(Vector3 point, const char* name)
{
    if (m_entity.IsLocalPlayer())
        return SendTagged(MOVE_SERVER_TAG_POS_NEXT, 0, point, name);
    SendEntityMove(m_EntityId2Server,
                   std::array{Vector3(MOVE_SERVER_TAG_POS_NEXT, 0, 0), point, m_entity.localPosition()});
}

void EntityReports::Move_SendNextPathPoint2Server()
{
    // Announces the first point and leaves the list as it is.
    if (!m_entity.movement.points.empty())
        SendNextPoint(m_entity.movement.points.front(),
                      "Move_SendNextPathPoint2Server. 同步 0,0,0位置给服务器");
}

void EntityReports::Move_SendNextPathPointSync2Server()
{
    // Announces the newest point and then drops the whole list, so that points collected between
    // two sends are skipped, not sent late.
    if (!m_entity.movement.points.empty())
        SendNextPoint(m_entity.movement.points.back(), nullptr);
    m_entity.movement.points.clear();
}

void EntityReports::Move_SendDirction2Server()
{
    if (!m_entity.IsLocalPlayer())
        return Log::Error(Format("非本机玩家调用异常Move_SendDirction2Server {0}", NameOf(m_entity)));
    const Request::SetAside own;
    // The cast cuts off the fraction, so 89.9 degrees goes out as 89.
    Request::WriteInt(static_cast<std::int32_t>(m_entity.transform()->localEulerAngles().y));
    Request::Send("IMap", "saveDirection");
}

void EntityReports::Jump_SendPos2Server(const SJumpInfo& sJumpInfo)
{
    {
        // The inner block ends the life of this object right after the message is sent, before the
        // check that follows.
        const Request::SetAside own;
        Write(m_EntityId2Server);
        Write(sJumpInfo.point);
        Request::WriteInt(sJumpInfo.step);
        Request::WriteInt(sJumpInfo.code);
        Write(sJumpInfo.direction);
        Request::WriteInt(sJumpInfo.jType);
        Request::WriteInt(sJumpInfo.extend);
        Request::WriteInt(sJumpInfo.solekey);
        Write(sJumpInfo.corners);
        Request::Send("IMap", "jump");
    }
    if (!m_entity.IsLocalPlayer())
        Log::Error(Format("非本机玩家调用异常Jump_SendPos2Server {0} ", "jump"));
}

// Messages at an interval

float EntityReports::interval() const
{
    // Movement by stick has an interval of its own; the other modes share the one for paths.
    return m_entity.movement.moveMode() == MoveMode::HV ? moveSendInterval : moveSendPathInterval;
}

void EntityReports::Update(float deltaTime)
{
    // Written as a negation so that NaN turns the reports off just as zero or a negative interval
    // does. While the entity stands still, the time collected so far is kept.
    if (!(interval() > 0) || !m_entity.movement.moveing())
        return;
    m_Move_LastSendTime += deltaTime;
    // With an interval of 0.5 and frames of 0.125, the fourth frame sends. Time beyond the
    // interval is dropped, because Send restarts from zero.
    if (m_Move_LastSendTime >= interval())
        Send(false);
}

void EntityReports::Send(bool isStop)
{
    // Repeated here because calls with isStop set do not come through Update.
    if (!(interval() > 0))
        return;
    m_Move_LastSendTime = 0;
    // Without a mover, the plain position is sent. With one, the mover decides what to send, and a
    // false result also skips the final direction.
    if (const Mover* mover = m_entity.movement.mover(); !mover)
        Move_SendCurPos2Server(true);
    else if (!mover->Report(isStop))
        return;
    // The direction goes last. The test keeps Move_SendDirction2Server from logging an error for
    // other entities.
    if (isStop && m_entity.IsLocalPlayer())
        Move_SendDirction2Server();
}

void EntityReports::UpdateTrail(float deltaTime)
{
    // With sending turned off, the points must still be dropped, or the list would go on growing.
    if (!(moveSendPathInterval > 0))
        return m_entity.movement.points.clear();
    m_Move_LastSendTime += deltaTime;
    if (m_Move_LastSendTime < moveSendPathInterval)
        return;
    m_Move_LastSendTime = 0;
    // Sends the last point collected and empties the list for the next interval.
    Move_SendNextPathPointSync2Server();
}

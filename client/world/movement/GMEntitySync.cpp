// What the server is told of an entity's moves, and what it tells of others.

#include "client/net/LuaSerialization.h"
#include "client/world/entities/GMEntity.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace RirUdero;
using Request = Network::LuaSerialization;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Field<&E::moveSendInterval>("moveSendInterval");
    c.Field<&E::moveSendPathInterval>("moveSendPathInterval");
    c.Operation<Overload<float, float, float>(&E::Move_SendPos2Server)>("Move_SendPos2Server");
    c.Operation<Overload<const std::vector<Vector3>&>(&E::Move_SendPos2Server)>("Move_SendPos2Server");
    c.Operation<&E::Move_SendCurPos2Server>("Move_SendCurPos2Server");
    c.Operation<&E::Move_SendCurDirAndPos2Server>("Move_SendCurDirAndPos2Server");
    c.Operation<&E::Move_SendCurDirAndPos2ServerImmediate>("Move_SendCurDirAndPos2ServerImmediate");
    c.Operation<&E::Move_SendCurDirAndPos2ServerImmediateEX>("Move_SendCurDirAndPos2ServerImmediateEX");
    c.Operation<&E::Move_SendNextPathPoint2Server>("Move_SendNextPathPoint2Server");
    c.Operation<&E::Move_SendNextPathPointSync2Server>("Move_SendNextPathPointSync2Server");
    c.Operation<&E::Move_SendDirction2Server>("Move_SendDirction2Server");
    c.Operation<&E::Move_SendPos2ServerOtherEntity>("Move_SendPos2ServerOtherEntity");
    c.Operation<&E::Move_SyncSrvPoint>("Move_SyncSrvPoint");
    c.Operation<&E::Move_SyncSrvPointTagPlayer>("Move_SyncSrvPointTagPlayer");
    c.Operation<&E::Move_SyncSrvNextPoint>("Move_SyncSrvNextPoint");
    c.Constant("MOVE_SERVER_TAG_BEGIN_HV", -9999.0);
    c.Constant("MOVE_SERVER_TAG_END_HV", -9998.0);
    c.Constant("MOVE_SERVER_TAG_POS_IMMEDIATE", -9988.0);
    c.Constant("MOVE_SERVER_TAG_POS_IMMEDIATE_EX", -9959.0);
    c.Constant("MOVE_SERVER_TAG_POS_NEXT", -9979.0);
    c.Constant("JUMP_SERVER_TAG_DIR_CURRENT", -9969.0);
}

namespace
{
constexpr float MOVE_SERVER_TAG_BEGIN_HV = -9999;
constexpr float MOVE_SERVER_TAG_END_HV = -9998;
constexpr float MOVE_SERVER_TAG_POS_IMMEDIATE = -9988;
constexpr float MOVE_SERVER_TAG_POS_IMMEDIATE_EX = -9959;
constexpr float MOVE_SERVER_TAG_POS_NEXT = -9979;
constexpr float JUMP_SERVER_TAG_DIR_CURRENT = -9969;

/// The server's third coordinate is the height.
void Write(Vector3 vector)
{
    Request::WriteFloat(vector.x);
    Request::WriteFloat(vector.z);
    Request::WriteFloat(vector.y);
}

void Write(std::span<const Vector3> vectors)
{
    Request::WriteSize(static_cast<std::int32_t>(vectors.size()));
    for (const Vector3 vector : vectors)
        Write(vector);
}

void Write(const EntityId2Server& who)
{
    Request::WriteByte(static_cast<std::uint8_t>(who.type));
    Request::WriteInt(who.typeEx);
    Request::WriteShort(static_cast<std::int16_t>(who.typeEx2));
    Request::WriteInt(who.id);
}

void SendMove(std::span<const Vector3> vectors)
{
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
    for (const auto& [name, value] : ClassOf<MoveMode>().constants())
        if (value == Value(std::int64_t(mode)))
            return std::string(name);
    return {};
}

void CheckNotOrigin(Vector3 place, std::string_view sender, MoveMode mode)
{
    if (place == c_zero)
        Log::Error("GMEntity_Move_Sync." + std::string(sender) + NameOf(mode));
}

/// In the server's order of axes.
Vector3 FromServer(float x, float y, float z)
{
    return {x, z, y};
}
} // namespace

void GMEntity::Move_SendPos2Server(float x, float y, float z)
{
    if (!IsLocalPlayer())
        return Log::Error("Move_SendPos2Server ");
    const Vector3 place(x, y, z);
    CheckNotOrigin(place, "Move_SendPos2Server(float x, float y, float z). 同步 0,0,0位置给服务器",
                   m_Move_MoveMode);
    SendMove({&place, 1});
}

void GMEntity::Move_SendPos2Server(const std::vector<Vector3>& posList)
{
    if (!IsLocalPlayer())
        return Log::Error(
            Format("非本机玩家调用异常Move_SendPos2Server {0}", m_gameObject ? m_gameObject->name() : ""));
    if (!posList.empty())
        CheckNotOrigin(posList.back(), "Move_SendPos2Server(List<Vector3> posList). 同步 0,0,0位置给服务器",
                       m_Move_MoveMode);
    SendMove(posList);
}

void GMEntity::Move_SendPos2ServerOtherEntity(const std::vector<Vector3>& posList)
{
    SendEntityMove(m_EntityId2Server, posList);
}

void GMEntity::Move_SendCurPos2Server(bool isLocal)
{
    const Vector3 at = isLocal ? localPosition() : worldPosition();
    Move_SendPos2Server(at.x, at.y, at.z);
}

/// The tag tells the server how to read the second vector; the third is where the entity is.
void GMEntity::SendTagged(float tag, float flag, Vector3 second, const char* name)
{
    if (!IsLocalPlayer())
        return Log::Error(
            Format("非本机玩家调用异常Move_SendPos2Server {0}", m_gameObject ? m_gameObject->name() : ""));
    if (name)
        CheckNotOrigin(localPosition(), name, m_Move_MoveMode);
    SendMove(std::array{Vector3(tag, flag, 0), second, localPosition()});
}

void GMEntity::Move_SendCurDirAndPos2Server(bool isStop)
{
    SendTagged(isStop ? MOVE_SERVER_TAG_END_HV : MOVE_SERVER_TAG_BEGIN_HV, useAxisYMove ? 1.0f : 0.0f,
               ToEuler(Move_TargetQuaternion()), "Move_SendCurDirAndPos2Server. 同步 0,0,0 位置给服务器 ");
}

void GMEntity::Move_SendCurDirAndPos2ServerImmediate(bool syncDir)
{
    SendTagged(MOVE_SERVER_TAG_POS_IMMEDIATE, 0, m_gameObject ? transform()->localEulerAngles() : c_zero,
               "Move_SendCurDirAndPos2ServerImmediate. 同步 0,0,0位置给服务器");
    if (syncDir)
        Move_SendDirction2Server();
}

void GMEntity::Move_SendCurDirAndPos2ServerImmediateEX(bool syncDir)
{
    SendTagged(MOVE_SERVER_TAG_POS_IMMEDIATE_EX, 0, m_gameObject ? transform()->localEulerAngles() : c_zero,
               "Move_SendCurDirAndPos2ServerImmediateEX. 同步 0,0,0位置给服务器");
    if (syncDir)
        Move_SendDirction2Server();
}

void GMEntity::Jump_SendCurDir2Server(Vector3 dir)
{
    SendTagged(JUMP_SERVER_TAG_DIR_CURRENT, 0, dir, nullptr);
}

void GMEntity::SendNextPoint(Vector3 point, const char* name)
{
    if (IsLocalPlayer())
        return SendTagged(MOVE_SERVER_TAG_POS_NEXT, 0, point, name);
    SendEntityMove(m_EntityId2Server,
                   std::array{Vector3(MOVE_SERVER_TAG_POS_NEXT, 0, 0), point, localPosition()});
}

void GMEntity::Move_SendNextPathPoint2Server()
{
    if (!m_Move_SyncPosList.empty())
        SendNextPoint(m_Move_SyncPosList.front(), "Move_SendNextPathPoint2Server. 同步 0,0,0位置给服务器");
}

void GMEntity::Move_SendNextPathPointSync2Server()
{
    if (!m_Move_SyncPosList.empty())
        SendNextPoint(m_Move_SyncPosList.back(), nullptr);
    m_Move_SyncPosList.clear();
}

void GMEntity::Move_SendDirction2Server()
{
    if (!IsLocalPlayer())
        return Log::Error(Format("非本机玩家调用异常Move_SendDirction2Server {0}",
                                 m_gameObject ? m_gameObject->name() : ""));
    const Request::SetAside own;
    Request::WriteInt(static_cast<std::int32_t>(transform()->localEulerAngles().y));
    Request::Send("IMap", "saveDirection");
}

void GMEntity::Jump_SendPos2Server(const SJumpInfo& sJumpInfo)
{
    {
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
    if (!IsLocalPlayer())
        Log::Error(Format("非本机玩家调用异常Jump_SendPos2Server {0} ", "jump"));
}

// By themselves, at an interval.

void GMEntity::Move_UpdateSyncToServer(float deltaTime, bool force, bool isStop)
{
    const float interval = m_Move_MoveMode == MoveMode::HV ? moveSendInterval : moveSendPathInterval;
    if (!(interval > 0) || (!force && !m_Move_Moveing))
        return;
    m_Move_LastSendTime += deltaTime;
    if (!force && m_Move_LastSendTime < interval)
        return;
    m_Move_LastSendTime = 0;
    switch (m_Move_MoveMode)
    {
    case MoveMode::FOLOOW_TARGET:
        return;
    case MoveMode::HV:
        Move_SendCurDirAndPos2Server(isStop);
        break;
    case MoveMode::PATH:
        Move_SendNextPathPoint2Server();
        break;
    default:
        Move_SendCurPos2Server(true);
    }
    if (isStop && IsLocalPlayer())
        Move_SendDirction2Server();
}

void GMEntity::Move_UpdateSyncToServerEntity(float deltaTime)
{
    if (!(moveSendPathInterval > 0))
        return m_Move_SyncPosList.clear();
    m_Move_LastSendTime += deltaTime;
    if (m_Move_LastSendTime < moveSendPathInterval)
        return;
    m_Move_LastSendTime = 0;
    Move_SendNextPathPointSync2Server();
}

// What the server reports. A place that cannot be would spoil the entity for good.

void GMEntity::Move_SyncSrvPoint(float x, float y, float z)
{
    constexpr std::size_t c_max = 1000; // a trail that nobody walks
    const Vector3 point = FromServer(x, y, z);
    if (!IsPlace(point))
        return;
    if (m_Move_MoveMode != MoveMode::SYNC_POINT)
    {
        Move_Enter(MoveMode::SYNC_POINT);
        m_Move_SyncPosList.clear();
        m_Move_StartPos = localPosition();
        m_Move_StartTime = Clock::gameTime();
    }
    if (m_Move_SyncPosList.size() >= c_max) // where it is now counts, not where it was
        m_Move_SyncPosList.erase(m_Move_SyncPosList.begin());
    m_Move_SyncPosList.push_back(point);
}

void GMEntity::Move_SyncSrvPointTagPlayer(float dirx, float diry, float dirz, float x, float y, float z,
                                          bool isStop)
{
    const Vector3 point = FromServer(x, y, z), facing = FromServer(dirx, diry, dirz);
    if (!IsPlace(point) || !IsPlace(facing))
        return;
    Move_Enter(MoveMode::SYNC_TAGPLAYER);
    m_Move_SyncPosList.clear();
    m_Move_StartTime = Clock::gameTime();
    if (!isStop)
        m_Move_SyncPosList = {facing, point};
    else if (glm::distance(localPosition(), point) > 1)
        Move_SyncSrvPoint(x, y, z);
}

void GMEntity::Move_SyncSrvNextPoint(float x, float y, float z, float cx, float cy, float cz)
{
    const Vector3 next = FromServer(x, y, z), now = FromServer(cx, cy, cz);
    if (!IsPlace(next) || !IsPlace(now))
        return;
    Move_Enter(MoveMode::SYNC_NEXTPATH);
    m_Move_SyncPosList = {next, now};
    m_Move_StartPos = localPosition();
    m_Move_StartTime = Clock::gameTime();
    tempMoveDis = 0;
}

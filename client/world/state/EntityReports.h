#pragma once

#include "client/world/state/GMEntityRecords.h"

namespace RirUdero
{
class GMEntity;

/// What begins anew with each life of an entity.
struct ReportsState
{
    float moveSendInterval = 0; ///< seconds; 0 sends nothing by itself
    float moveSendPathInterval = 0;
    SJumpInfo jump;      ///< the last report of a jump; what the next one does not name stays
    double jumpTime = 0; ///< when it was sent

protected:
    float m_Move_LastSendTime = 0; ///< since then
};

/// What the server is told of an entity's moves.
class EntityReports : public ReportsState
{
public:
    explicit EntityReports(GMEntity& entity) : m_entity(entity) {}
    void Release() { static_cast<ReportsState&>(*this) = {}; }

    void SetEntityId2Server(std::int32_t type, std::int32_t typeEx, std::int32_t typeEx2, std::int32_t id)
    {
        m_EntityId2Server = {type, typeEx, typeEx2, id};
    }
    void Move_SendPos2Server(float x, float y, float z);
    void Move_SendPos2Server(const std::vector<Vector3>& posList);
    void Move_SendCurPos2Server(bool isLocal);
    void Move_SendCurDirAndPos2Server(bool isStop);
    void Move_SendCurDirAndPos2ServerImmediate(bool syncDir);
    void Move_SendCurDirAndPos2ServerImmediateEX(bool syncDir);
    void Move_SendNextPathPoint2Server();
    void Move_SendNextPathPointSync2Server();
    void Move_SendDirction2Server();
    void Move_SendPos2ServerOtherEntity(const std::vector<Vector3>& posList);
    void Jump_SendPos2Server(const SJumpInfo& sJumpInfo);
    void Jump_SendCurDir2Server(Vector3 dir);

    /// At an interval while it moves, and whenever a move begins or ends.
    void Update(float deltaTime);
    void Send(bool isStop);
    /// The way that a follower has gone.
    void UpdateTrail(float deltaTime);

private:
    float interval() const;
    void SendTagged(float tag, float flag, Vector3 second, const char* name);
    void SendNextPoint(Vector3 point, const char* name);

    GMEntity& m_entity;
    EntityId2Server m_EntityId2Server;
};

} // namespace RirUdero

#pragma once

#include "client/world/state/GMEntityRecords.h"

namespace RirUdero
{
class GMEntity;

/// State that is reset when an entity ends or is cached.
struct ReportsState
{
    float moveSendInterval = 0; ///< seconds; 0 for no messages at an interval
    float moveSendPathInterval = 0;
    SJumpInfo jump;      ///< last report of a jump; the next one keeps the values that it doesn't set
    double jumpTime = 0; ///< time of that report

protected:
    float m_Move_LastSendTime = 0; ///< seconds since the last message
};

/// Movement messages of an entity to the server.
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

    /// Sends the position at an interval during a movement, and when a movement begins or ends.
    void Update(float deltaTime);
    void Send(bool isStop);
    /// Sends the positions that a follower has passed.
    void UpdateTrail(float deltaTime);

private:
    float interval() const;
    void SendTagged(float tag, float flag, Vector3 second, const char* name);
    void SendNextPoint(Vector3 point, const char* name);

    GMEntity& m_entity;
    EntityId2Server m_EntityId2Server;
};

} // namespace RirUdero

#pragma once

#include "client/world/state/GMEntityRecords.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/NavMeshPath.h"

namespace RirUdero
{

/// Where an entity goes, where it turns to, and what the scripts and the server hear of it.
struct Movement
{
    std::int32_t movecallLevel = 0; ///< tells nothing, beginning and end, or each step too
    bool moveMoveingUD = false;
    float moveSendInterval = 0; ///< seconds; 0 sends nothing by itself
    float moveSendPathInterval = 0;

protected:
    MoveMode m_Move_MoveMode = MoveMode::NONE;
    std::int32_t m_orders = 0; ///< tells whether a listener gave a new one
    bool m_Move_Moveing = false;
    bool m_pauseMove = false;
    std::vector<Vector3> m_Move_SyncPosList; ///< points still to come
    MoveMode m_pointsOf = MoveMode::NONE;    ///< the way of moving that they are for
    double m_Move_StartTime = 0;             ///< of the last step
    Vector3 m_Move_StartPos{0};
    Vector3 m_Move_TargetPos{0};
    Vector3 m_Move_Diraction{0};       ///< where the stick sends it
    Vector3 m_Move_TargetDiraction{0}; ///< where it turns to; zero when it does not
    Quaternion sm_Move_TargetQuaternion = c_identity;
    bool m_Move_UseGroundNormal = false;
    Vector3 m_Move_GroundNormal{0};
    float m_Move_GroundNormal_LastOffsetY = 0;
    Ref<CharacterController> m_Move_CharacterController;
    Ref<NavMeshPath> m_Move_Navpath;
    float m_Move_LastSendTime = 0;
    float tempMoveDis = 0; ///< covered on the way to the next point
};

} // namespace RirUdero

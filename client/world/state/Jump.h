#pragma once

#include "client/world/state/GMEntityRecords.h"
#include "engine/objects/Ref.h"

namespace RirUdero
{
class AutoJumpPoint;

/// The jump that an entity is in, and the gate that leads to the next.
struct Jump
{
protected:
    JumpState m_jumpState = JumpState::None;
    JumpState curveState = JumpState::None;
    JumpVo m_vo;
    CurveJumpVo m_curveVo;
    bool m_Jump_Jumping = false;
    bool isSyncJump = false; ///< follows what another client does
    bool startRotate = false;
    Vector3 rotateTargetDir{0};
    float changeDirSpeed = 0.06f;
    Vector3 preFloorPos{0}; ///< the last safe floor
    std::int32_t reachType = 0;
    bool isModify = false;
    Vector3 modifyPos{0}; ///< where the server says it is
    double synTime = 0;
    float currerntCurveMoveTime = 0;
    SJumpInfo m_SJumpInfo;
    Ref<AutoJumpPoint> m_currentJumpPoint; ///< the one it touched last
    Ref<AutoJumpPoint> m_jumpGate;         ///< of the jump it is in
    bool m_IsRecordCurve = false;
    std::vector<Vector3> m_RecordPosArray;
    std::vector<float> m_RecordTimeArray;
    float recordJumpTime = 0;
};

} // namespace RirUdero

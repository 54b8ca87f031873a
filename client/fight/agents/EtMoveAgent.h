#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/NavMeshPath.h"

class Camera;

namespace VIrad::Scene
{

/// Moves and turns an entity: by the stick, along paths, or after server points, in one mode at a time. Notifies scripts
/// when a move begins and ends, and in every second frame between.
class EtMoveAgent : public Counted
{
    REGISTERED(EtMoveAgent)

public:
    enum class MoveMode : std::int32_t
    {
        NONE = 1,
        VS_KEYBOARD = 2,
        FIND_NAV = 3,
        FIND_NAV_FIGHT = 4,
        PATH_POINT = 5,
        SYNC_POINT_Other = 6,
        SYNC_POINT_PLAYER = 7,
        SYNC_POINT_PLAYER_Final = 8
    };

    explicit EtMoveAgent(SceneObject* target) : m_object(target) {}

    std::int32_t entityType = -1;
    bool monsterMoveCallLua = false; ///< scripts are notified of monsters' steps, too
    bool m_mapEdge = false;          ///< its last step was in vain
    static constexpr float c_usualSpeed = 7;
    float m_moveSpeed = c_usualSpeed; ///< now; it comes to `MoveSpeed`
    Action<> OnBeginMove;
    Action<> OnEndMove;
    Action<bool /*byStick*/> OnUpdateMove;

    void Update(float deltaTime, float time);
    void Reset();
    void Clean();

    // Turning. The speed is the fraction of the angle per second.
    void FaceToTarget(Vector3 target, float speed);
    void FaceToDir(Vector3 tardir, float speed);
    void FaceToY(float y, float speed); ///< degrees
    void RotateFinish();

    // Stick, relative to the camera.
    Vector3 ConverstDirection(float h, float v);
    void VSKeyBoardMove(float h, float v);
    Transform* CameraTransform();

    // Straight on.
    void PathPointMove(const std::vector<Vector3>& points);
    // Server points. Those that are not finite are ignored.
    void SyncPointMove(Vector3 pos, Vector3 dir, bool isPlayer, bool isFinal);
    void SyncPlayer(Vector3 pos, Vector3 dir, bool isFinal); ///< in place of what was still to come
    // Over the navigation mesh.
    void NavFindMove(Vector3 pos);
    void NavFindMove(const NavMeshPath& path);
    /// False when it is there already.
    bool FightNavMove(Vector3 tarPos);
    void NavMoveOffset(Vector3 offset);

    void Stop(bool callLua);
    /// Ends the move. Points that were still to come stay for the next one.
    void MoveFinish(bool callLua);
    void ResetMove();
    void StartSlowDown(float factor);
    void StopSlowDown();

    bool IsMoveing() const { return m_isMoveing; }
    bool IsFtStoping() const { return m_syncList.empty() || !m_isMoveing || m_lockMove; }
    Vector3 ctargetPos() const { return mtargetPos; }
    void setTargetPos(Vector3 place) { mtargetPos = place; }
    /// That it comes to. Until it is set, each move slows down and ends.
    void setMoveSpeed(float speed) { targetmSpeed = speed; }
    const std::vector<Vector3>& SyncList() const { return m_syncList; }
    bool LockMove() const { return m_lockMove; }
    void setLockMove(bool locked) { m_lockMove = locked; }

    CharacterController* CharacterCtrlAgent() const { return m_navAgent; }
    /// Copies the size and limits of the body's own controller, if there is one.
    CharacterController* CreatCharacterCtrl(SceneObject* bodyObject);

    float XSpeedOffset = 0; ///< above 0 it is that much faster to the side
    bool m_lockRotate = false;
    Vector3 m_faceTarget{0}; ///< to which it last turned

private:
    Transform* transform() const { return m_object ? m_object->transform() : nullptr; }
    static Vector3 Level(Vector3 vector) { return {vector.x, 0, vector.z}; }
    void MoveTo(Vector3 place);
    void StartMove();
    void StartRotate();
    void Turn(float deltaTime);
    void Coast(float deltaTime);
    void RunMode(float deltaTime);
    void TellStep(bool byStick);
    void StepByStick(float deltaTime);
    void StepAlong(float deltaTime);
    /// Whether it moved.
    bool StepToPoint(float deltaTime);
    float SpeedFor(float distance, float deltaTime);
    void Forecast();
    void DropPoint();
    void ClearPoints();
    bool IsPlayerMode() const
    {
        return m_mode == MoveMode::SYNC_POINT_PLAYER || m_mode == MoveMode::SYNC_POINT_PLAYER_Final;
    }

    Ref<SceneObject> m_object;
    MoveMode m_mode = MoveMode::NONE;
    bool m_isMoveing = false;
    bool m_lockMove = false;
    float targetmSpeed = 0; ///< that it comes to

    bool m_isTurning = false;
    float m_rotaSpeed = 10;
    Quaternion m_faceTarQua = c_identity;

    bool m_checkSlowDown = false;
    float m_slowDownspeed = 0;
    float m_slowDownFactor = 5;

    Vector3 m_moveDirction{0};
    Ref<Transform> m_cameraTransform;
    Ref<CharacterController> m_navAgent;

    Vector3 mtargetPos{0};
    std::vector<Vector3> m_syncList;   ///< still to come
    std::vector<Vector3> m_synDirList; ///< where a player looks at each
    Vector3 lastDir{0};
    float LerpSpeed = 0;
    std::int32_t PrePosNum = 0; ///< points that it made up since the last one
    Ref<NavMeshPath> m_path = New<NavMeshPath>();
};

} // namespace VIrad::Scene

ENUMERATION(VIrad::Scene::EtMoveAgent::MoveMode)

namespace Vantrel.Core;

// Finds where the barrel must point for a shell to hit a point.
public sealed partial class TankFire
{
    private const int DragSolveIterations = 3;

    /// <summary>With less gravity, a shell hardly drops and has no arc to compute.</summary>
    private const float MinGravity = 2;
    private const float AimRange = 50000;

    /// <summary>
    /// Whether shots are corrected for drop, to hit what the barrel points at. Bots do not aim above a target on the ground: the gun does
    /// it for them.
    /// </summary>
    internal bool AimsForDrop => IsBotControl || !isAutoCalculateGravity && GameDataManager.DispersionMode;

    public bool TryGetBarrelDirectionFromCaliberPoint(Vector3 caliberPoint, out Quaternion barrelRot) =>
        CalculateBarrelDirection(caliberPoint, isFlat: false, out barrelRot);

    /// <summary>
    /// Finds how high the barrel must point to hit what lies in a direction. False if nothing is there, or no arc can be computed.
    /// </summary>
    /// <param name="position">Position of the eye.</param>
    /// <param name="forward">Direction of view, of length 1.</param>
    /// <param name="barrelRot">How the barrel must point.</param>
    /// <param name="distance">From the muzzle to what was seen; 0 if there is nothing.</param>
    public bool TryGetBarrelDirectionFromVector(Vector3 position, Vector3 forward, out Quaternion barrelRot, out float distance)
    {
        if (FindAim(position, forward) is { } target)
        {
            distance = Vector3.Distance(GetFFPoint()!.Position, target);
            return CalculateBarrelDirection(target, isFlat: false, out barrelRot);
        }

        barrelRot = Quaternion.Identity;
        distance = 0;
        return false;
    }

    /// <summary>The first thing in a direction that is not a friend.</summary>
    internal Vector3? FindAim(Vector3 position, Vector3 forward) =>
        RayUtil.isLineCastHitCamp(baseInitSystem!.OwnerTeam, position, forward * AimRange, out RayHit hit, out _) ? hit.Point : null;

    protected override Quaternion GetCalculatedFireRotation(Quaternion originalFireRot) =>
        AimsForDrop && GetFFPoint() is { } muzzle && FindMeant(muzzle.Position, muzzle.Forward) is { } target && CalculateBarrelDirection(target, isFlat: false, out Quaternion aimed)
            ? aimed
            : originalFireRot;

    /// <summary>
    /// The point at which the barrel aims, or the lead mark of the
    /// player's target, if nothing nearer and no unit is in the way.
    /// </summary>
    private Vector3? FindMeant(Vector3 muzzle, Vector3 forward)
    {
        bool hits = RayUtil.isLineCastHitCamp(baseInitSystem!.OwnerTeam, muzzle, forward * AimRange, out RayHit hit, out bool isVehicle);
        if (baseInitSystem.Entity?.Get<FireLockComponent>()?.FindMarkedDistance(muzzle, forward, currentBullet) is { } marked && !(hits && (isVehicle || hit.Distance < marked)))
            return muzzle + forward * marked;
        return hits ? hit.Point : null;
    }

    /// <param name="target">The point to hit.</param>
    /// <param name="isFlat">Whether to take the low arc, even for shells meant for the high one.</param>
    /// <param name="barrelRot">Rotation of the barrel.</param>
    internal bool CalculateBarrelDirection(Vector3 target, bool isFlat, out Quaternion barrelRot)
    {
        barrelRot = Quaternion.Identity;
        if (currentBullet is not { } shell || shell.GetGravityDamper() <= MinGravity || GetFireEffectPoint() is not { } muzzle)
            return false;

        float gravity = shell.GetGravityDamper(), drag = shell.GetDrag();
        Vector3 origin = muzzle.Position;
        float distance = VectorMath.Horizontal(target - origin).Length();
        if (!isFlat && shell.parabolaType == EParabolaType.High)
        {
            bool reaches = BallisticSolver.TrySolveHighArc(target - origin, shell.velocity, gravity, drag, out Vector3 steep);
            barrelRot = reaches ? Turn.Look(steep) : barrelRot;
            return reaches;
        }

        if (!BallisticSolver.TrySolveVacuumDirection(origin, target, shell.velocity, gravity, isHigh: false, out Vector3 direction))
            return false;

        // Shooting method: drag makes the shell fall short, so aim higher by the miss and solve again.
        Vector3 aim = target;
        for (int i = 0; i < DragSolveIterations && drag > 0; i++)
        {
            Vector3 velocity = direction * shell.velocity;
            float time = BallisticSolver.TimeAtDistance(distance, VectorMath.Horizontal(velocity).Length(), drag);
            if (time >= BallisticSolver.Unreachable)
                return false;

            aim.Y += target.Y - (origin.Y + BallisticSolver.Position(time, gravity, velocity, drag).Y);
            if (!BallisticSolver.TrySolveVacuumDirection(origin, aim, shell.velocity, gravity, isHigh: false, out direction))
                return false;
        }

        barrelRot = Turn.Look(direction);
        return true;
    }
}

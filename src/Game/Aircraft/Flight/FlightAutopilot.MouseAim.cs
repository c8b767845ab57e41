namespace Vantrel.Core;

// The player's aim, and the camera that follows it.
public sealed partial class FlightAutopilot
{
    private const float CamSmoothSpeed = 4;
    private const float AimDistance = 500;

    /// <summary>Sines of the aim's climb angle between which the camera gradually stops keeping itself upright.</summary>
    private const float SteepAim = 0.85f, VerticalAim = 0.98f;

    private Transform? _cameraTrans;
    private Vector3 _frozenDirection = Vector3.UnitZ;

    /// <summary>Points in the direction of the player's aim; null if no player steers.</summary>
    public Transform? mouseAimTransform { get; private set; }

    /// <summary>Whether the aircraft keeps its course while the player looks around.</summary>
    public bool isMouseAimFrozen { get; private set; }

    public Vector3 MouseAimPos => _cameraTrans!.Position + AimDistance * (isMouseAimFrozen ? _frozenDirection : mouseAimTransform!.Forward);
    public Vector3 BoresightPos => planeTrans.Position + AimDistance * planeTrans.Forward;

    /// <summary>A point ahead of the aircraft, at its current height.</summary>
    public Vector3 LevelFlightPos
    {
        get
        {
            foreach (Vector3 heading in (ReadOnlySpan<Vector3>)[planeTrans.Forward, planeRig.Velocity, planeTrans.Up])
            {
                if ((heading with { Y = 0 }).LengthSquared() >= 0.0001f)
                    return planeTrans.Position + AimDistance * Vector3.Normalize(heading with { Y = 0 });
            }

            return planeTrans.Position;
        }
    }

    /// <summary>Moves the root of a camera rig to the aircraft, and turns the pivot below it towards the aim.</summary>
    public static void UpdateCamera(Transform cameraTrans, Transform planeTrans, Vector3 aimForward, float sensitivity, float deltaTime, bool isCut)
    {
        Transform pivot = cameraTrans.Parent!;
        pivot.Parent!.Position = planeTrans.Position;

        // Let the view roll near the vertical: an upright view would swing right round at the smallest change of the aim.
        Quaternion goal = Turn.Look(aimForward);
        float steepness = Math.Clamp((MathF.Abs(aimForward.Y) - SteepAim) / (VerticalAim - SteepAim), 0, 1);
        if (steepness > 0)
            goal = Quaternion.Slerp(goal, Turn.FromTo(pivot.Forward, aimForward) * pivot.Rotation, steepness);
        pivot.Rotation = isCut ? goal : Damp(pivot.Rotation, goal, CamSmoothSpeed * sensitivity, deltaTime);
    }

    /// <summary>Exponential smoothing towards a rotation, independent of the frame rate.</summary>
    public static Quaternion Damp(Quaternion from, Quaternion to, float lambda, float dt) =>
        Quaternion.Normalize(Quaternion.Slerp(from, to, 1 - MathF.Exp(-lambda * dt)));

    /// <summary>For the player: points the aim along the nose. The aim is a child of the rig's root, which moves but never turns.</summary>
    public void Initialize(Transform cameraTrans)
    {
        _cameraTrans = cameraTrans;
        Transform root = cameraTrans.Parent!.Parent!;
        mouseAimTransform = root.Find("MouseAim") ?? Scene.Create("MouseAim", root).Transform;
        mouseAimTransform.Rotation = Turn.Look(planeTrans.Forward);
    }

    /// <summary>Turns the aim by degrees to the right and downwards, relative to the camera.</summary>
    public void InputAutopilot(float x, float y) =>
        mouseAimTransform!.Rotation = Turn.About(_cameraTrans!.Up, x) * Turn.About(_cameraTrans.Right, y) * mouseAimTransform.Rotation;

    public void LockAim()
    {
        isMouseAimFrozen = true;
        _frozenDirection = mouseAimTransform!.Forward;
    }

    public void UnlockAim()
    {
        if (isMouseAimFrozen)
            mouseAimTransform!.Rotation = Turn.Look(_frozenDirection);
        isMouseAimFrozen = false;
    }
}

namespace Vantrel.Core;

public struct PassiveWaterInteractConfig
{
    public VehicleInitSystem? initSystem;
}

/// <summary>Detects whether a vehicle that cannot swim is in the water or drowning, and applies the drag of the water.</summary>
public sealed partial class PassiveWaterInteractComponent : GameComponent<PassiveWaterInteractConfig>, IUpdatable, IFixedUpdatable, IQuarterTickable
{
    /// <summary>Speed in km/h above which the water slows a vehicle down.</summary>
    private const float FeltSpeed = 7.5f;

    /// <summary>Drag of a wading vehicle, as a fraction of that of a sunken one.</summary>
    private const float WadingShare = 0.25f;

    private readonly List<Transform> _drowningCheckPoints = [];
    private readonly List<Transform> _inWaterCheckPoints = [];
    private Transform? _centerOfGravity;

    public VehicleInitSystem? baseInitSystem => Config.initSystem;

    /// <summary>Whether all check points for drowning are under water.</summary>
    public PropValue<bool> IsDrowning { get; } = new();

    /// <summary>Whether the centre of gravity, or the first or last road wheel on either side, is under water.</summary>
    public PropValue<bool> IsInWater { get; } = new();

    public override void OnActivate()
    {
        base.OnActivate();
        VehicleComponentsReferenceManager parts = baseInitSystem!.referenceManager!;
        Transform center = _centerOfGravity = parts.CenterOfGravity?.Transform ?? transform!;
        if (baseInitSystem.CurWaterPassiveParam.drowningCheckPointType == EDrowningCheckPointType.CustomPoints)
            _drowningCheckPoints.AddRange(parts.drowningCheckPoints.Select(static point => point.Transform));
        else
            _drowningCheckPoints.Add(center);

        _inWaterCheckPoints.Add(center);
        PlaceSpheres(parts.passiveWaterInteractPoints);
        if (baseInitSystem.vehicleComponents.trackController is not { } drive)
            return;

        foreach (IReadOnlyList<RoadWheelRuntimeInfo> side in (IReadOnlyList<RoadWheelRuntimeInfo>[])[drive.leftWheelInfos, drive.rightWheelInfos])
        {
            if (side.Count > 0)
                _inWaterCheckPoints.AddRange([side[0].wheelTransform, side[^1].wheelTransform]);
        }

        if (drive is { leftWheelInfos: [var left, ..], rightWheelInfos: [var right, ..] })
            _trackWidth = MathF.Max(1, Vector3.Distance(left.wheelTransform.Position, right.wheelTransform.Position));
    }

    public void QuarterTick(float interval)
    {
        if (!OceanManager.Instance.IsOceanEnabled)
            return;

        IsDrowning.Set(_drowningCheckPoints.Count > 0 && _drowningCheckPoints.TrueForAll(IsUnderSea));
        IsInWater.Set(_inWaterCheckPoints.Exists(IsUnderSea));
    }

    public void FixedUpdate(float step)
    {
        if (!IsInWater.Get() || baseInitSystem!.vehicleComponents.vehicleController?.vehicleOutput is not { } output ||
            MathF.Abs(output.currentSpeed) <= FeltSpeed)
        {
            return;
        }

        RigidBody hull = baseInitSystem.vehicleComponents.rigidbody!;
        float drag = baseInitSystem.CurWaterPassiveParam.drag * (IsDrowning.Get() ? 1 : WadingShare);
        hull.AddForce(hull.Velocity * -drag, ForceMode.Acceleration);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _drowningCheckPoints.Clear();
        _inWaterCheckPoints.Clear();
        _centerOfGravity = null;
        ResetWake();
        IsDrowning.Reset();
        IsInWater.Reset();
    }

    private static bool IsUnderSea(Transform point) => OceanManager.Instance.IsUnderSea(point.Position);
}

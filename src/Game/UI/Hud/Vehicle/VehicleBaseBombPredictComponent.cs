namespace Vantrel.Core;

/// <summary>CCIP (continuously computed impact point): marks where a weapon dropped now would land, with distance and time of fall.</summary>
public sealed class VehicleBaseBombPredictComponent : VehicleBaseComponent, ILateUpdatable, IQuarterTickable
{
    private const int Unset = int.MinValue;

    /// <summary>
    /// The ground is searched along the trajectory, in this number of straight segments. On maps without a sea, the search ends at the
    /// maximum depth below height 0, in metres.
    /// </summary>
    private const int TrajectorySegments = 8;
    private const float MaxDepthBelowZero = 100;

    private FlightFireSystem[] _racks = [];
    private float _bombGravity;
    private float? _groundHeight;
    private int _shownDistance = Unset, _shownTimeTenths = Unset;

    /// <summary>Null until it is first calculated.</summary>
    public Vector3? ImpactPoint { get; private set; }

    private Vector3 ReleasePoint
    {
        get
        {
            Vector3 sum = Vector3.Zero;
            foreach (FlightFireSystem rack in _racks)
                sum += rack.ffPoint.Position;
            return sum / _racks.Length;
        }
    }

    public override void OnActivate()
    {
        _racks = [.. Vehicle.GetBaseFireSystems().OfType<FlightFireSystem>().Where(static weapon => weapon.IsShownBombPredictPoint())];
        _bombGravity = _racks.LastOrDefault()?.bulletDataList[0].GetGravityDamper() ?? 0;
        view.bombPredict.IsVisible = _bombGravity > 0;
    }

    public void QuarterTick(float interval) => _groundHeight = null;

    public void LateUpdate(float dt)
    {
        if (_bombGravity <= 0 || Vehicle.GetRigidbody() is not { } body)
            return;

        Vector3 release = ReleasePoint, velocity = body.Velocity;
        _groundHeight ??= FindGroundHeight(release, velocity);
        float seconds = FallTime(velocity, release.Y - _groundHeight.Value);
        Vector3 impact = GetTrajectoryPoint(seconds, release, velocity);
        ImpactPoint = impact;
        PlaceMarkerAt(view.bombPredict, impact);

        int distance = IntMath.Round(Vector3.Distance(impact, release)), tenths = IntMath.Round(seconds * 10);
        if (distance != _shownDistance)
            view.bombPredictDistance.Text = $"{LocalizationManager.Number(_shownDistance = distance)} {LocalizationManager.Get("m")}";
        if (tenths != _shownTimeTenths)
            view.bombPredictTime.Text = $"{(_shownTimeTenths = tenths) / 10f:F1} {LocalizationManager.Get("S")}";
    }

    private float FallTime(Vector3 velocity, float height) =>
        MathF.Max((velocity.Y + MathF.Sqrt(MathF.Max(velocity.Y * velocity.Y + 2 * _bombGravity * height, 0))) / _bombGravity, 0);

    private Vector3 GetTrajectoryPoint(float seconds, Vector3 release, Vector3 velocity) => release + velocity * seconds - Vector3.UnitY * (_bombGravity * seconds * seconds / 2);

    /// <summary>
    /// Searches the ground along the curve of the fall: a straight line to the end of the curve would hit hills that the bomb flies over.
    /// </summary>
    private float FindGroundHeight(Vector3 release, Vector3 velocity)
    {
        float floor = OceanManager.Instance.IsOceanEnabled ? OceanManager.Instance.GetSeaLevel() : 0;
        float seconds = FallTime(velocity, release.Y - floor + (OceanManager.Instance.IsOceanEnabled ? 0 : MaxDepthBelowZero));
        Vector3 from = release;
        for (int i = 1; i <= TrajectorySegments; i++)
        {
            Vector3 to = GetTrajectoryPoint(seconds * i / TrajectorySegments, release, velocity), segment = to - from;
            if (segment != Vector3.Zero && Physics.Raycast(from, Vector3.Normalize(segment), out RayHit ground, segment.Length(), SceneLayers.EnvironmentMasks))
                return ground.Point.Y;
            from = to;
        }

        return floor;
    }
}

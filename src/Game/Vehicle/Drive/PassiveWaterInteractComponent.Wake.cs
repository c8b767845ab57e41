/*
 * Turns the motion of a wading vehicle into waves, foam and a wake. PlaceSpheres needs
 * _centerOfGravity, so activation sets that first. In each frame, Update lets MoveSpheres ease the
 * sphere weights towards the strength for the current speed. The highest weight becomes _lastGate,
 * which scales the foam and the wake, so MoveSpheres has to run before AddFoam and LayWake. After
 * the last wet frame the trail is still fed with weight 0 until it times out.
 */
namespace Vantrel.Core;

// Effects of a wading vehicle on the water: waves, foam and a wake.
public sealed partial class PassiveWaterInteractComponent
{
    /// <summary>Distance from the camera, in metres, beyond which the vehicle leaves only a wake.</summary>
    private const float CullDistance = 200;

    /// <summary>Maximum change of a sphere's weight in a second.</summary>
    private const float WeightRate = 0.1f;
    private const float TrackFoamRadius = 1.5f, TrackFoamRate = 3;
    private const float DefaultTrackWidth = 3;

    /// <summary>Strength at which a sphere has the weight 1.</summary>
    private const float FullStrength = 15;

    private readonly List<InteractSphere> _spheres = [];
    private readonly WaterWakeTrail _trail = new();
    /// <summary>
    /// Stays at the default unless there are road wheels on both sides; otherwise it is the
    /// distance between the first ones, at least 1.
    /// </summary>
    private float _trackWidth = DefaultTrackWidth;
    /// <summary>
    /// True from the first active frame until ReleaseWake; it keeps Update running on dry land
    /// while the trail fades.
    /// </summary>
    private bool _trailLaid;
    private float _lastWetTime;
    private Vector3 _lastWetPlace;

    /// <summary>The highest weight of the spheres in the last frame.</summary>
    private float _lastGate;

    public override int UpdateOrder => ComponentOrder.Visual;

    /// <summary>The points in the vehicle's parameters. Without any, a vehicle with tracks or wheels has one at its centre of gravity.</summary>
    public List<PassiveWaterInteractSpherePoint> GetInteractPoints() =>
        baseInitSystem!.CurWaterPassiveParam.interactSpherePoints is [_, ..] own ? own :
        baseInitSystem.groundType != EGroundControlType.TrackController ? [] :
        [new() { maxInteractStrength = 10, maxVelocity = MathF.Min(baseInitSystem.CurEngineParam.maxSpeed, 10) }];

    /// <summary>
    /// With the default point (strength 5, maxVelocity 30, straight curve), a speed of 15 gives 5 *
    /// 0.5 / 15, about 0.17. A maxVelocity of 0 or less reads the curve at 0 instead of dividing by
    /// it.
    /// </summary>
    public static float Strength01(PassiveWaterInteractSpherePoint point, float speed) =>
        Math.Clamp(point.maxInteractStrength * point.velocityInteractStrengthCurve.Evaluate(point.maxVelocity > 0 ? speed / point.maxVelocity : 0) / FullStrength, 0, 1);

    public void Update(float dt)
    {
        if (WaterSystem.ActiveInteraction is not { Mode: not EWaterInteraction.None } water || !OceanManager.Instance.IsOceanEnabled)
            return;

        bool isDry = !IsInWater.Get();
        // On land, work goes on until the trail is released and the weights of the last frame have
        // faded to 0.
        if (isDry && !_trailLaid && _lastGate <= 0)
        {
            // Forgetting the positions makes the velocity start at zero on the next entry, instead
            // of counting the way driven on land as one frame's movement.
            _spheres.ForEach(static sphere => sphere.prevWorld = null);
            return;
        }

        Vector3 middle = _centerOfGravity!.Position;
        bool isNear = water.Mode == EWaterInteraction.Sim && water.InsideNearWindow(middle) &&
            Vector3.DistanceSquared(WaterSystem.Instance.StateSource!.State.cameraPosition, middle) <= CullDistance * CullDistance;
        // Far away, the spheres still get their weights and positions, since the wake depends on
        // _lastGate; only the waves are left out.
        MoveSpheres(isNear ? water : null, isDry, dt);

        bool isActive = !isDry && _lastGate > 0;
        if (isActive && isNear)
            AddFoam(water);
        // Time and place freeze when the vehicle leaves the water or its weights reach 0, so the
        // trail ends there and its timeout counts from then.
        if (isActive)
            (_trailLaid, _lastWetTime, _lastWetPlace) = (true, GameTime.Now, middle with { Y = 0 });
        if (_trailLaid)
            LayWake(water, isActive ? _lastGate : 0);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        ReleaseWake();
    }

    /// <summary>Creates the spheres at their points on the vehicle.</summary>
    private void PlaceSpheres(List<SceneObject> customPoints)
    {
        // Index into customPoints, which holds the points of all paths in one list. If two custom
        // entries have 2 and 3 paths, they take the items 0 to 1 and 2 to 4.
        int next = 0;
        foreach (PassiveWaterInteractSpherePoint point in GetInteractPoints())
        {
            if (point.interactPointType == EPassiveWaterInteractPointType.CenterOfGravityPoint)
                _spheres.Add(new InteractSphere(point, _centerOfGravity!));
            if (point.interactPointType != EPassiveWaterInteractPointType.CustomPoints)
                continue;

            _spheres.AddRange(customPoints.Skip(next).Take(point.interactPointPaths.Count).Select(pathPoint => new InteractSphere(point, pathPoint.Transform)));
            next += point.interactPointPaths.Count;
        }
    }

    private void ResetWake()
    {
        _spheres.Clear();
        _trackWidth = DefaultTrackWidth;
        _lastWetTime = _lastGate = 0;
        _lastWetPlace = Vector3.Zero;
    }

    /// <param name="water">Null while the waves would not be seen.</param>
    private void MoveSpheres(WaterInteractionComponent? water, bool isDry, float dt)
    {
        // The absolute value lets reversing make waves too; without a controller or output the
        // speed counts as 0.
        float speed = MathF.Abs(baseInitSystem!.vehicleComponents.vehicleController?.vehicleOutput?.currentSpeed ?? 0);
        _lastGate = 0;
        foreach (InteractSphere sphere in _spheres)
        {
            // No velocity without an earlier position, or in a frame too short to divide by.
            Vector3 at = sphere.transform.Position, velocity = dt > 1e-4f && sphere.prevWorld is { } before ? (at - before) / dt : Vector3.Zero;
            // The weight moves towards its target by at most 0.1 a second: with a dt of 0.02 that
            // is 0.002 a frame, and a target of 0.5 takes 5 seconds from 0. On land the target is
            // 0.
            sphere.weight += Math.Clamp((isDry ? 0 : Strength01(sphere.point, speed)) - sphere.weight, -WeightRate * dt, WeightRate * dt);
            sphere.prevWorld = at;
            _lastGate = MathF.Max(_lastGate, sphere.weight);
            if (sphere is { weight: > 0, point.radius: > 0 })
                water?.AddBody(at, sphere.point.radius, velocity, sphere.weight);
        }
    }

    private void AddFoam(WaterInteractionComponent water)
    {
        foreach (Transform point in _inWaterCheckPoints)
        {
            if (IsUnderSea(point))
                water.AddFoam(point.Position, TrackFoamRadius, TrackFoamRate * _lastGate);
        }
    }

    private void LayWake(WaterInteractionComponent water, float weight)
    {
        WaterTuning tuning = water.Tuning;
        // Once the vehicle has been inactive for longer than the trail lasts, the trail is given
        // up; the next active frame starts a new one.
        if (GameTime.Now - _lastWetTime > tuning.wakeTankSeconds)
        {
            ReleaseWake();
            return;
        }

        float width = _trackWidth * tuning.wakeTankWidth;
        // Pushed even when the trail lies outside the wake window, so that it has no gap when the
        // window reaches it.
        _trail.Push(_lastWetPlace, GameTime.Now, weight, tuning.wakeTankSeconds, tuning.wakeLength);
        // The overlap is tested first, so no mesh is built for a trail outside the window.
        if (_trail.Overlaps(water.WakeWindowMin, water.WakeSize, width) &&
            _trail.Build(OceanManager.Instance.GetSeaLevel(), width, _trackWidth * tuning.wakeTankEndWidth, tuning.wakeLength, foam: 1))
        {
            water.AddStamp(new WaterStampInput(_trail.Mesh!, water.Catalog.trailStampTexture, heightScale: 0, tuning.wakeTankFoam));
        }
    }

    private void ReleaseWake()
    {
        _trail.Release(WaterSystem.ActiveInteraction);
        _trailLaid = false;
    }

    /// <summary>A sphere that follows a point on the vehicle.</summary>
    private sealed record InteractSphere(PassiveWaterInteractSpherePoint point, Transform transform)
    {
        public float weight { get; set; }
        public Vector3? prevWorld { get; set; }
    }
}

/*
 * Runs a ship's water effects from activation to recycling. OnActivate creates the root object and
 * the hull's samples and spheres; Update then decides in each frame whether the ship is near
 * enough for Show, which builds foam, wake lines and spray on first use and drives them. Pushing
 * water aside is decided separately, by the simulation's mode and window. OnDeactivate drops the
 * scene objects, so the next activation starts by building again.
 */
namespace Vantrel.Core;

/// <summary>
/// Null or empty InteractPoints are allowed: length and beam then determine the sample points and
/// the ends of the hull.
/// </summary>
public readonly record struct ShipWaterVfxComponentConfig(IShipMotionSource Motion, IReadOnlyList<ShipInteractPoint>? InteractPoints, float HullLength, float HullBeam);

/// <summary>A ship's traces on the sea: foam behind it, spray at its bow, and the waves that its hull makes.</summary>
public sealed partial class ShipWaterVfxComponent : GameComponent<ShipWaterVfxComponentConfig>, IUpdatable
{
    /// <summary>Beam of the boat for which the sizes of foam and lines are tuned.</summary>
    public const float BoatBeam = 1.7f;

    private const float CullDistance = 400;

    /// <summary>Slower ships throw no steady spray at the bow.</summary>
    private const float MinKnots = 1.5f;

    private readonly ShipWakeLines _lines = new();
    private readonly ShipSprayEmitter _spray = new();
    private SceneObject? _root;

    /// <summary>Whether the ship was afloat near the camera in the last frame.</summary>
    private bool _active;

    /// <summary>
    /// Has to come after WaterInteractionComponent, whose order is 1: its Update clears the frame's
    /// spheres, and any pushed before it would be lost.
    /// </summary>
    public override int UpdateOrder => 200;

    private Transform Hull => Config.Motion.Transform;

    public override void OnActivate()
    {
        _root = Scene.Create("ShipWaterVfx", Hull);
        BuildSamples();
        BuildSpheres();
    }

    public void Update(float dt)
    {
        if (WaterSystem.ActiveInteraction is not { } interaction)
            return;

        WaterSystem water = WaterSystem.Instance;
        ref readonly WaterState sea = ref water.StateSource!.State;
        // A sight with magnification 4 extends the range from 400 to 1600; values below 1 do not
        // shorten it.
        bool isNear = Config.Motion.Afloat && Vector3.Distance(Hull.Position, sea.cameraPosition) <= CullDistance * MathF.Max(sea.magnification, 1);
        if (isNear)
            Show(water, interaction.Catalog);
        else
            _spray.Stop();

        SetEmission(isNear);
        if (isNear || HasFoam)
            water.VoteFx();
        // Set only after Show, which needs last frame's value: on the first near frame the
        // samples' levels are out of date, and each wet point could throw a false burst.
        _active = isNear;
        if (Config.Motion.Afloat && interaction.Mode == EWaterInteraction.Sim)
            PushSpheres(interaction, dt, interaction.InsideNearWindow(Hull.Position));
        else
            _hasPrevious = false;
    }

    public override void OnDeactivate()
    {
        _lines.Release();
        _spray.Release();
        SceneNodeManager.ObjectDestroy(_root);
        (_root, _trailBow, _trailStern) = (null, null, null);
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_samples, _spheres, _active, _hasPrevious, _trailScale) = ([], [], false, false, 0);
    }

    private void Show(WaterSystem water, WaterCatalog catalog)
    {
        float knots = Config.Motion.Knots;
        if (_trailBow is null || _tuningVersion != catalog.tuning.Version)
            BuildTrails(catalog);
        DriveTrails(catalog.tuning, water.SeaLevel, knots);

        if (catalog.tuning.fxWakeLines)
        {
            if (!_lines.IsBuilt)
                _lines.Build(_root!.Transform, Config.HullBeam, catalog);
            _lines.Update(Hull, _spheres[0].Local, Config.HullLength, Config.HullBeam, water.SeaLevel);
        }

        if (!_spray.IsBuilt)
            _spray.Build(_root!.Transform, Config.HullBeam, catalog);
        // 15 of 30 knots gives 0.5, and a maximum of 0 gives 0 instead of a division by zero.
        // Right.Y is positive when the right side is raised, so the left bow digs in: 0.1 gives a
        // heel of 0.5, and the clamp below is reached at 0.2.
        float speed = Config.Motion.MaxKnots > 0 ? MathF.Min(MathF.Abs(knots) / Config.Motion.MaxKnots, 1) : 0, heel = 5 * Hull.Right.Y;
        (Sample? left, Sample? right) = SampleHull(water, speed, burst: _active);
        // The sign of knots counts here, so a ship going astern throws no steady bow spray, though
        // its bursts still grow with speed.
        DriveBow(left: true, left, knots > MinKnots ? speed : 0, Math.Clamp(heel, 0, 1));
        DriveBow(left: false, right, knots > MinKnots ? speed : 0, Math.Clamp(-heel, 0, 1));
    }

    private void DriveBow(bool left, Sample? sample, float bowSpeed, float heelFactor)
    {
        if (sample is null || bowSpeed <= 0)
            _spray.StopBow(left);
        else
            _spray.DriveBow(left, sample.OnSurface, Hull, bowSpeed, heelFactor);
    }
}

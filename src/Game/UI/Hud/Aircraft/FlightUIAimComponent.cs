/*
 * Places HUD markers over points in the world. OnActivate clones a circle for each weapon that has
 * one and stores it with its muzzle in _fireCircles. QuarterTick measures by line cast how far
 * along the muzzle's line each circle belongs, and LateUpdate projects that point to the screen,
 * so the circles follow the aircraft between two casts.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Markers for the pilot's aim, the guns' aim and the flight of rockets.</summary>
public sealed class FlightUIAimComponent : FlightUIComponent, ILateUpdatable, IQuarterTickable
{
    private readonly List<FireCircle> _fireCircles = [];
    private int _convergenceDistance;

    public override void OnActivate()
    {
        _convergenceDistance = FlightSystem.ConvergenceDistance;
        view.rocketCircle.IsVisible = FlightSystem.flightTextData!.requireRocketCircle;
        foreach (FlightFireSystem gun in FlightComponents.fireSystems.Where(static weapon => weapon.fireData.hasFireCircle))
            _fireCircles.Add(new FireCircle(view.machineGunCircle.CloneInto((Panel)view.machineGunCircle.Parent!), gun.ffPoint));
        // Measures at once, because AimDistance starts at 0 and would put the circles on the
        // muzzles until the first tick.
        QuarterTick(0);
    }

    /// <summary>Sets the distance of each gun's circle: the convergence distance, or less if it points at a nearer enemy or obstacle.</summary>
    public void QuarterTick(float interval)
    {
        foreach (FireCircle circle in _fireCircles)
        {
            Vector3 from = circle.Muzzle.Position;
            circle.AimDistance = RayUtil.isLineCastHitCamp(FlightSystem.OwnerTeam, from, circle.Muzzle.Forward * _convergenceDistance, out RayHit hit, out _)
                ? Vector3.Distance(from, hit.Point)
                : _convergenceDistance;
        }
    }

    public void LateUpdate(float dt)
    {
        // Without a camera the markers stay where they were last placed.
        if (FlightComponents.mainCamera is not { } camera)
            return;

        if (Pilot is { } pilot)
            Place(view.mouseAim, pilot.MouseAimPos);
        if (view.rocketCircle.IsVisible && FlightComponents.referenceManager!.FFRefer?.Transform is { } rails)
            Place(view.rocketCircle, rails.Position + rails.Forward * FlightSystem.flightTextData!.rocketCricleDistance);
        foreach (FireCircle circle in _fireCircles)
            Place(circle.Mark, circle.Muzzle.Position + circle.Muzzle.Forward * circle.AimDistance);

        // A point behind the camera has no positive Z, yet could still yield screen coordinates,
        // so its marker is parked instead.
        void Place(Control mark, Vector3 point) => CanvasMark.Place(mark, camera.WorldToScreen(point) is { Z: > 0 } seen ? seen.AsVector2() : CanvasMark.Parked);
    }

    private sealed record FireCircle(Control Mark, Transform Muzzle)
    {
        public float AimDistance { get; set; }
    }
}

namespace Vantrel.Core;

/// <summary>For a locked target: the lead point at which to aim, and the target's distance and speed.</summary>
public sealed class VehicleBasePredictPointComponent : VehicleBaseComponent, ILateUpdatable
{
    private const int Unset = int.MinValue;

    /// <summary>Fixed-point iterations over the time of flight, during which the target moves on.</summary>
    private const int LeadIterations = 5;

    private int _appliedDistanceDeci = Unset, _appliedVelocityDeci = Unset;

    /// <summary>The current shell, and the muzzle that would fire it.</summary>
    private (BulletData? Shell, Vector3 Muzzle) LoadedShot => Vehicle switch
    {
        VehicleInitSystem when Gun is { } gun => (gun.currentBullet, gun.GetFFPoint()!.Position),
        FlightInitSystem { flightComponents.fireSystems: [{ } first, ..] } => (first.GetCurrentBulletFromChain(), first.ffPoint.Position),
        _ => default
    };

    private TankFire? Gun => (Vehicle as VehicleInitSystem)?.vehicleComponents.mainTankFire;

    /// <summary>Whether the player aims from above. The gun then compensates the shell's drop by itself.</summary>
    private bool IsLaidFromAbove => Gun?.GetTurretController() is { IsLaidFromAbove: true };

    public void LateUpdate(float dt)
    {
        BaseInitSystem? target = Vehicle.Entity?.Get<FireLockComponent>()?.lockTarget;
        if (!target.Exists() || target.GetBotPoint() is not { } point || LoadedShot is not { Shell: { } shell, Muzzle: var muzzle })
        {
            view.predictPosition.IsVisible = view.predictLine.IsVisible = false;
            return;
        }

        Vector3 velocity = target.GetVelocity();
        Vector3? lead = LeadPoint(muzzle, shell, point.Position, velocity);
        Vector2? from = lead is null ? null : PlaceMarkerAt(view.lead, lead.Value), to = PlaceMarkerAt(view.predictTarget, point.Position);
        view.predictPosition.IsVisible = true;
        view.lead.IsVisible = from is not null;
        view.predictLine.IsVisible = from is not null && to is not null;
        if (view.predictLine.IsVisible && UiHost.Of(view.predictLine) is { } ui)
            (view.predictLine.StartPoint, view.predictLine.EndPoint) = (ui.ToPanel(Vector2.Round(from!.Value)), ui.ToPanel(Vector2.Round(to!.Value)));

        Write(view.predictTargetDistance, ref _appliedDistanceDeci, Vector3.Distance(Vehicle.eyeTransform.position, point.Position) / 100, " KM");
        Write(view.predictTargetVelocity, ref _appliedVelocityDeci, velocity.Length() * 10, " M/S");
    }

    /// <summary>
    /// Intercept point: ahead of the target by its movement during the time of flight, and above it by the drop for which the gun is not
    /// raised. Null if there is none, as for lasers, guided missiles and targets out of reach.
    /// </summary>
    private Vector3? LeadPoint(Vector3 muzzle, BulletData shell, Vector3 target, Vector3 targetVelocity)
    {
        if (shell.velocity <= 0 || shell is ILaser || shell is IRocketTpe rocket && rocket.GetMaxRotateDegree() > 0)
            return null;

        float seconds = 0;
        for (int i = 0; i < LeadIterations; i++)
            seconds = GetFlightTime(target + targetVelocity * seconds, muzzle, shell);
        if (seconds >= BallisticSolver.Unreachable)
            return null;

        Vector3 meeting = target + targetVelocity * seconds;
        return meeting + Vector3.UnitY * DropBelowSight(shell, seconds, Vector3.Distance(muzzle, meeting));
    }

    private float GetFlightTime(Vector3 position, Vector3 muzzle, BulletData shell)
    {
        // When laid from above, howitzers may fire nearly straight up: use the horizontal speed.
        float speed = IsLaidFromAbove && Gun!.TryGetBarrelDirectionFromCaliberPoint(position, out Quaternion barrel)
            ? VectorMath.Horizontal(Vector3.Transform(Vector3.UnitZ, barrel)).Length() * shell.velocity
            : shell.velocity;
        return BallisticSolver.TimeAtDistance(Vector3.Distance(muzzle, position), speed, shell.GetDrag());
    }

    private float DropBelowSight(BulletData shell, float seconds, float distance)
    {
        if (shell is ITorpedoType || IsLaidFromAbove || Gun is { AimsForDrop: true })
            return 0;

        float raised = distance * MathF.Sin((Gun?.GetTurretController()?.fireAngle ?? 0) * Turn.ToRadians);
        return BallisticSolver.XY(seconds, shell.GetGravityDamper(), shell.velocity, shell.GetDrag()).Y - raised;
    }

    private static void Write(Avalonia.Controls.TextBlock label, ref int shown, float tenths, string unit)
    {
        if (IntMath.Round(tenths) == shown)
            return;

        shown = IntMath.Round(tenths);
        label.Text = $"{shown / 10}.{shown % 10}{unit}";
    }
}

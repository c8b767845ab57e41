namespace Vantrel.Core;

/// <summary>While a target is marked: the point at which to aim so that shell and target meet, and how far and how fast the target is.</summary>
public sealed class VehicleBasePredictPointComponent : VehicleBaseComponent, ILateUpdatable
{
    private const int Unset = int.MinValue;

    private int _appliedDistanceDeci = Unset, _appliedVelocityDeci = Unset;

    private BulletData? NextShell => Vehicle switch
    {
        VehicleInitSystem tank => tank.vehicleComponents.mainTankFire?.currentBullet,
        FlightInitSystem { flightComponents.fireSystems: [{ } first, ..] } => first.GetCurrentBulletFromChain(),
        _ => null
    };

    /// <summary>Ahead of the target by its way during the shell's flight, and above it by the shell's drop. Null for a shell that does not fly.</summary>
    public static Vector3? LeadPoint(Vector3 eye, Vector3 target, Vector3 targetVelocity, float shellVelocity, float gravity)
    {
        if (shellVelocity <= 0)
            return null;

        float seconds = MathF.Ceiling(Vector3.Distance(eye, target) / shellVelocity / BulletManager.DeltaTime) * BulletManager.DeltaTime;
        return target + targetVelocity * seconds + Vector3.UnitY * (gravity * seconds * seconds / 2);
    }

    public void LateUpdate(float dt)
    {
        BaseInitSystem? target = Vehicle.Entity?.Get<FireLockComponent>()?.lockTarget;
        if (!target.Exists() || target.GetRigidbody() is not { } body || target.GetBotPoint() is not { } point || NextShell is not { } shell)
        {
            view.predictPosition.IsVisible = view.predictLine.IsVisible = false;
            return;
        }

        Vector3 eye = Vehicle.eyeTransform.position;
        Vector3? lead = LeadPoint(eye, point.Position, body.Velocity, shell.velocity, shell.GetGravityDamper());
        Vector2? from = lead is null ? null : PlaceOver(view.lead, lead.Value), to = PlaceOver(view.predictTarget, point.Position);
        view.predictPosition.IsVisible = true;
        view.lead.IsVisible = from is not null;
        view.predictLine.IsVisible = from is not null && to is not null;
        if (view.predictLine.IsVisible && UiHost.Of(view.predictLine) is { } ui)
            (view.predictLine.StartPoint, view.predictLine.EndPoint) = (ui.ToPanel(Vector2.Round(from!.Value)), ui.ToPanel(Vector2.Round(to!.Value)));

        Write(view.predictTargetDistance, ref _appliedDistanceDeci, Vector3.Distance(eye, point.Position) / 100, " KM");
        Write(view.predictTargetVelocity, ref _appliedVelocityDeci, body.Velocity.Length() * 10, " M/S");
    }

    private static void Write(Avalonia.Controls.TextBlock label, ref int shown, float tenths, string unit)
    {
        if (Whole.Round(tenths) == shown)
            return;

        shown = Whole.Round(tenths);
        label.Text = $"{shown / 10}.{shown % 10}{unit}";
    }
}

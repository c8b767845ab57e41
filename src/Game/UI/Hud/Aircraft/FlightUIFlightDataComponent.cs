using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Throttle, speed, altitude, and arrows for climb and descent. A text is written only when its number changes.</summary>
public sealed class FlightUIFlightDataComponent : FlightUIComponent, IUpdatable
{
    private int? _shownThr, _shownIas, _shownAlt;

    public void Update(float dt)
    {
        if (FlightComponents.flightSimulation is not { } flight)
            return;

        int height = (int)flight.GetAltitude(), before = _shownAlt ?? 0;
        if (height != before)
            (view.altDeltaUp.Opacity, view.altDeltaDown.Opacity) = height > before ? (1, 0) : (0, 1);
        Write(view.thr, ref _shownThr, IntMath.Round(flight.throttle));
        Write(view.iasValue, ref _shownIas, IntMath.Round(flight.GetAirspeedKmh()));
        Write(view.alt, ref _shownAlt, height);
    }

    private static void Write(TextBlock label, ref int? shown, int value)
    {
        if (value == shown)
            return;

        shown = value;
        label.Text = LocalizationManager.Number(value);
    }
}

/// <summary>Bar of the remaining hit points, if the rules use them.</summary>
public sealed class FlightUIHPComponent : FlightUIComponent
{
    public override void AddListeners()
    {
        base.AddListeners();
        view.healthBar.IsVisible = GameDataManager.IsHpRequired;
        BindValue(FlightPawn.hp, hp => (view.health.Text, view.healthFill.Value) = ($"{hp}/{FlightPawn.defaultHP}", (float)hp / FlightPawn.defaultHP));
    }
}

/// <summary>The damage dealt with this aircraft, and its kills.</summary>
public sealed class FlightUIStatsComponent : FlightUIComponent
{
    public override void AddListeners()
    {
        base.AddListeners();
        BindValue(FlightPawn.totalDamage, total => view.damage.Text = $"{total}");
        BindValue(FlightPawn.totalDestroyed, total => view.destroyCount.Text = $"{total}");
    }
}

/// <summary>Button that lets the camera follow the last rocket or bomb while that is in flight.</summary>
public sealed class FlightUIFollowBulletUIComponent : FlightUIComponent, IQuarterTickable
{
    public override void OnActivate()
    {
        KeyPrompts.Bind(view.followBulletShortKey, () => view.followBulletShortKey.Text = KeyHint.Of(InputActionManager.Instance.gameControl.Ground.FollowBullet));
        OnClick(view.followBullet, static pilot => pilot.ToggleFollowMissile());
    }

    public void QuarterTick(float interval) => view.followBullet.IsVisible = Pilot is { HasFollowableMissile: true };
}

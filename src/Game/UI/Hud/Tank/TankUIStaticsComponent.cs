/*
 * Update polls the drive output and rewrites a text when its rounded number differs from the one
 * last shown. Hit points come by event instead, with one call on activation for the starting
 * value.
 */
namespace Vantrel.Core;

/// <summary>Speed, RPM, gear and hit points of the vehicle.</summary>
public sealed class TankUIStaticsComponent : TankUIComponent, IUpdatable
{
    /// <summary>
    /// Lies outside the expected readings, so the first Update with a drive output fills all three
    /// texts.
    /// </summary>
    private const int Unset = int.MinValue;

    private int _shownSpeed = Unset, _shownRpm = Unset, _shownGear = Unset;

    public override void OnActivate()
    {
        base.OnActivate();
        // Passed as both old and new value, because nothing has changed yet.
        int hp = VehicleComponents.basePawn!.hp.Get();
        UpdateHealthBar(hp, hp);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(VehicleComponents.basePawn!.hp, UpdateHealthBar);
    }

    public void Update(float dt)
    {
        if (VehicleComponents.vehicleController?.vehicleOutput is not { } drive)
            return;

        // A propeller turns backwards to go astern: show its RPM without the sign.
        int speed = (int)drive.currentSpeed, rpm = (int)MathF.Round(MathF.Abs(drive.rpm) / 10) * 10, gear = (int)drive.gear + 1;
        if (speed != _shownSpeed)
            view.vehicleSpeed.Text = $"{_shownSpeed = speed} KM/H";
        if (rpm != _shownRpm)
            view.vehicleRPM.Text = $"{_shownRpm = rpm} RPM";
        if (gear != _shownGear)
            view.vehicleGear.Text = StringManager.Instance.GetString(_shownGear = gear);
    }

    private void UpdateHealthBar(int before, int now)
    {
        if (!GameDataManager.IsHpRequired)
            return;

        int full = VehicleComponents.basePawn!.defaultHP;
        view.hp.Text = $"{now}/{full}";
        // The cast avoids integer division: 450 of 1000 gives 0.45, not 0.
        view.hpBar.Value = (float)now / full;
    }
}

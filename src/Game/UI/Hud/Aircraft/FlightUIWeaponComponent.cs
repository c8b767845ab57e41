/*
 * Builds a HUD row for each trigger type that the aircraft has weapons for, and keeps its
 * ammunition or reload state current. OnActivate adds the rows and then runs a tick itself, so
 * that they hold values before the first timed one. A row covers all fire systems with the same
 * key type: its WeaponEntry adds up their ammunition, but takes the reload state from the first
 * system.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

using KeyType = FlightFireData.KeyType;

/// <summary>A row for each kind of weapon: its key, and the ammunition left or the remaining reload time.</summary>
public sealed class FlightUIWeaponComponent : FlightUIComponent, IQuarterTickable
{
    private readonly List<WeaponEntry> _weaponEntries = [];

    public override void OnActivate()
    {
        GameControl keys = InputActionManager.Instance.gameControl;
        AddRow(KeyType.Rocket, keys.Aviation.RocketFire);
        AddRow(KeyType.Bomb, keys.Aviation.BombFire);

        // An aircraft's guns have the same key as the main gun of a ground vehicle.
        AddRow(KeyType.Cannon, keys.Ground.MainGunFire);
        AddRow(KeyType.MachineGun, keys.Ground.MainGunFire);
        QuarterTick(0);
    }

    public void QuarterTick(float interval) => _weaponEntries.ForEach(static entry => entry.Refresh());

    private void AddRow(KeyType kind, InputAction key)
    {
        List<FlightFireSystem> weapons = FlightComponents.fireSystems.FindAll(weapon => weapon.fireData.keyType == kind);
        if (weapons.Count == 0)
            return;

        // Show the weapon's own name instead of its trigger's: a helicopter's
        // missiles use the bomb trigger, and torpedoes the rocket trigger.
        FlightFireData first = weapons[0].fireData;
        Control row = view.weaponTemplate.CloneInto((Panel)view.weaponTemplate.Parent!);
        TextBlock title = Part<TextBlock>("Title");
        KeyPrompts.Bind(title, () =>
        {
            string name = !first.IsGun && first.weaponName.Length > 0 ? first.weaponName : LocalizationManager.Get($"FlightWeapon{kind}");
            title.Text = !IsMobile && key.GetCertainDisplayString() is { Length: > 0 } sign ? $"{name} ({sign})" : name;
        });
        _weaponEntries.Add(new WeaponEntry(weapons, Part<TextBlock>("Value"), Part<Bar>("Slider")));

        T Part<T>(string part) where T : Control => (T)UIViewResource.Find(row, part)!;
    }

    private sealed class WeaponEntry(List<FlightFireSystem> fireSystems, TextBlock value, Bar slider)
    {
        /// <summary>
        /// Summed once, when the row is made: two launchers of 7 give 14, and 5 rounds left then
        /// fill 5/14 of the bar.
        /// </summary>
        private readonly int _maxCapacity = fireSystems.Sum(static weapon => weapon.fireData.capacity);
        /// <summary>
        /// State that the text shows. It is null before the first refresh, which therefore writes
        /// the text in any case.
        /// </summary>
        private (bool IsReloading, int Number)? _shown;

        public void Refresh()
        {
            int left = 0;
            foreach (FlightFireSystem weapon in fireSystems)
                left += weapon.GetCurrentCapacity();

            (_, float secondsLeft, float progress) = fireSystems[0].GetReloadStatus();
            (bool IsReloading, int Number) state = left == 0 ? (true, (int)secondsLeft) : (false, left);
            // Set before the comparison below, because the progress moves on while the whole
            // second in the text stays the same. The division is reached only with ammunition
            // left.
            slider.Value = state.IsReloading ? progress : (float)left / _maxCapacity;
            if (state == _shown)
                return;

            _shown = state;
            value.Text = state.IsReloading ? $"{state.Number}" : $"{left}/{_maxCapacity}";
            value.Classes.Set("loading", state.IsReloading);
        }
    }
}

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// Makes the last aircraft of a side or group surrender. If only aircraft flown by bots are left, they might circle
/// for ever, so they give up after a time without further losses. Forces that only had aircraft fight to the end.
/// </summary>
public sealed class AircraftSurrenderTimer
{
    private const float SurrenderSeconds = 300;

    private readonly List<BaseInitSystem> _units = [];
    private bool _hasHadOthers;
    private float _secondsInAir;

    public void Add(BaseInitSystem unit)
    {
        _units.Add(unit);
        _hasHadOthers |= !IsAircraft(unit);
        _secondsInAir = 0;
    }

    /// <summary>Advances the timer, and returns the units that give up now.</summary>
    public BaseInitSystem[] Tick(float interval)
    {
        bool hasLost = _units.RemoveAll(static unit => !unit.Exists() || unit.IsDestroyed) > 0;
        if (hasLost || !_hasHadOthers || _units.Count == 0 || _units.Exists(static unit => !IsAircraft(unit) || unit.IsLocalPlayer()))
        {
            _secondsInAir = 0;
            return [];
        }

        _secondsInAir += interval;
        if (_secondsInAir < SurrenderSeconds)
            return [];

        BaseInitSystem[] last = [.. _units];
        _units.Clear();
        return last;
    }

    private static bool IsAircraft(BaseInitSystem unit) => unit.VehicleInfo is { type: VehicleInfo.Type.Aviation };
}

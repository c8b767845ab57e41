namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// The units with which a side began. Bots' aircraft circle on when all else is lost, and perhaps nobody can bring them down: after
/// a while without another loss they give up. A side that began with aircraft alone fights to the last one.
/// </summary>
public sealed class InitialForce
{
    private const float MostSecondsInAir = 300;

    private readonly List<BaseInitSystem> _units = [];
    private bool _hasHadOthers;
    private float _secondsInAir;

    public void Add(BaseInitSystem unit)
    {
        _units.Add(unit);
        _hasHadOthers |= !IsAircraft(unit);
    }

    public void Clear()
    {
        _units.Clear();
        (_hasHadOthers, _secondsInAir) = (false, 0);
    }

    /// <summary>True when the last ones give up.</summary>
    public bool Tick(float interval)
    {
        bool hasLost = _units.RemoveAll(static unit => !unit.Exists() || unit.IsDestroyed) > 0;
        if (hasLost || !_hasHadOthers || _units.Count == 0 || _units.Exists(static unit => !IsAircraft(unit) || unit.IsLocalPlayer()))
        {
            _secondsInAir = 0;
            return false;
        }

        _secondsInAir += interval;
        if (_secondsInAir < MostSecondsInAir)
            return false;

        _units.Clear();
        return true;
    }

    private static bool IsAircraft(BaseInitSystem unit) => unit.VehicleInfo is { type: VehicleInfo.Type.Aviation };
}

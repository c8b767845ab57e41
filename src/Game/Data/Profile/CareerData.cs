namespace Vantrel.Core;

/// <summary>
/// All that the player did in his lives, vehicle by vehicle. It has a file of its own: older games would drop what they do not know from
/// theirs, and leave this one alone.
/// </summary>
public sealed class CareerData
{
    public List<VehicleFigures> vehicles = [];

    /// <summary>The newest one that is counted.</summary>
    public BattleResult lastLife = new();

    internal void Add(BattleResult life)
    {
        VehicleFigures? figures = vehicles.Find(vehicle => vehicle.vehicleGuid == life.vehicleGuid);
        if (figures is null)
            vehicles.Add(figures = new VehicleFigures { vehicleGuid = life.vehicleGuid });
        figures.Add(life);
        lastLife = life.SumUp();
    }

    /// <summary>Counts the lives that an older game has added, or all if none is counted yet.</summary>
    internal void CatchUp(List<BattleResult> lives)
    {
        int last = lives.FindLastIndex(lastLife.IsSame);
        if (last >= 0 || vehicles.Count == 0)
            lives.Skip(last + 1).ToList().ForEach(Add);
    }
}

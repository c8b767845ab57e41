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

    /// <summary>
    /// False if the lives are those of another career: there are more than were ever counted. The player has tried this game before he has copied
    /// his files here.
    /// </summary>
    internal bool Includes(List<BattleResult> lives) => lives.Exists(lastLife.IsSame) || lives.Count <= vehicles.Sum(static vehicle => vehicle.lives);

    /// <summary>Counts the lives that an older game has added, or all if it knows none of them.</summary>
    internal void AddMissingLives(List<BattleResult> lives)
    {
        int last = lives.FindLastIndex(lastLife.IsSame);
        if (last >= 0 || !Includes(lives))
            lives.Skip(last + 1).ToList().ForEach(Add);
    }
}

namespace Vantrel.Core;

/// <summary>Totals of all the player's lives, for each vehicle. It has its own file: older games would drop unknown fields from theirs.</summary>
public sealed class CareerData
{
    public List<VehicleFigures> vehicles = [];

    /// <summary>The newest life that has been counted.</summary>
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
    /// Whether the lives belong to this career: they contain the last one that was counted, or are no more than have been counted. Old
    /// files can be copied into a game that has been played before.
    /// </summary>
    internal bool Includes(List<BattleResult> lives) => lives.Exists(lastLife.IsSame) || lives.Count <= vehicles.Sum(static vehicle => vehicle.lives);

    /// <summary>Adds the lives that an older game has stored since the last count, or all if they do not belong to this career.</summary>
    internal void AddMissingLives(List<BattleResult> lives)
    {
        int last = lives.FindLastIndex(lastLife.IsSame);
        if (last >= 0 || !Includes(lives))
            lives.Skip(last + 1).ToList().ForEach(Add);
    }
}

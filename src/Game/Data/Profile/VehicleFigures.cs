namespace Vantrel.Core;

/// <summary>All that the player did with one vehicle, over all lives.</summary>
[LuaApi(IsCopied = true)]
public sealed class VehicleFigures
{
    public string vehicleGuid = "";
    public int lives;
    public long usedSeconds;
    public long damage;
    public long hits;
    public long blockedDamage;
    public int kills;

    internal void Add(VehicleFigures other)
    {
        lives += other.lives;
        usedSeconds += other.usedSeconds;
        damage += other.damage;
        hits += other.hits;
        blockedDamage += other.blockedDamage;
        kills += other.kills;
    }
}

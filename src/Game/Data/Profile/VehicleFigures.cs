/*
 * Sums battle results one at a time: each call of Add counts as one more life, so adding the same
 * result twice would count it twice.
 */
namespace Vantrel.Core;

/// <summary>Totals of the player's recorded lives with one vehicle.</summary>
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

    internal void Add(BattleResult life)
    {
        lives++;
        usedSeconds += life.usedSeconds;
        damage += BattleResult.Total(life.damageList);
        // One hit per entry of the list, whatever its damage.
        hits += life.damageList.Count;
        blockedDamage += BattleResult.Total(life.blockDamageList);
        kills += life.destroyVehicleList.Count;
    }
}

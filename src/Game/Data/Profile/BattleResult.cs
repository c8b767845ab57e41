using System.Globalization;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>What the player did with one unit.</summary>
[LuaApi(IsCopied = true)]
public class BattleResult
{
    public string vehicleGuid = "";
    public string txtStartDate = "";
    public int usedSeconds;

    /// <summary>Damage of each of the player's hits. Results in the player's record have only the sum.</summary>
    public List<int> damageList = [];

    /// <summary>Damage blocked by the player's armour, hit by hit. Results in the player's record have only the sum.</summary>
    public List<int> blockDamageList = [];

    /// <summary>Names of the units that the player destroyed.</summary>
    public List<string> destroyVehicleList = [];

    [NotStored] public int totalBulletCost;
    [NotStored] private double _seconds;

    /// <summary>Time at which the count of seconds last started. Null while it is stopped.</summary>
    [NotStored] private double? _since;

    /// <summary>Creates an empty result. Its time does not run.</summary>
    public BattleResult() { }

    /// <summary>Creates a result, and starts its time.</summary>
    public BattleResult(string vehicleGuid)
    {
        this.vehicleGuid = vehicleGuid;
        txtStartDate = DateTime.UtcNow.ToLocalTime().ToString("yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture);
        Resume();
    }

    public void AddBulletCost(IBaseFireSystem fireSystem, BulletFiredInfo shot)
    {
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out _, out _, out long kind);
        totalBulletCost += fireSystem.GetBulletAtIndex((int)kind)?.GetCost() ?? 0;
    }

    public int GetTotalBulletCost() => totalBulletCost;

    internal static int Total(List<int> hits) => (int)Math.Clamp(hits.Sum(static hit => (long)hit), 0, int.MaxValue);

    /// <summary>A copy for storage: the hits are replaced by their sum, however long the life was.</summary>
    internal BattleResult SumUp() => new()
    {
        vehicleGuid = vehicleGuid,
        txtStartDate = txtStartDate,
        usedSeconds = usedSeconds,
        damageList = SumOf(damageList),
        blockDamageList = SumOf(blockDamageList),
        destroyVehicleList = [.. destroyVehicleList]
    };

    /// <summary>Compares vehicle and start time. Lives that begin in the same minute with the same vehicle count as one.</summary>
    internal bool IsSame(BattleResult? other) => (vehicleGuid, txtStartDate) == (other?.vehicleGuid, other?.txtStartDate);

    /// <summary>Starts or continues counting the time.</summary>
    internal void Resume() => _since ??= BattleCountingRules.Now;

    /// <summary>Stops counting the time, for good or until the player returns to the unit.</summary>
    public void OnBattleEnd()
    {
        _seconds += BattleCountingRules.Now - _since ?? 0;
        _since = null;
        usedSeconds = (int)_seconds;
    }

    private static List<int> SumOf(List<int> hits) => hits.Count > 0 ? [Total(hits)] : [];
}

/// <summary>The player's result in a run of waves.</summary>
public sealed class WaveDefenceMissionResult(VehicleInfo vehicle) : BattleResult(vehicle.GetLoadGUID())
{
    public bool isWin;
}

namespace Vantrel.Core;

/// <summary>Counts the attackers of each unit, so that bots do not all attack the same enemy.</summary>
public sealed class BotTargetManager : IManager<BotTargetManager>
{
    public const int MaxAttackers = 5, MaxFlightAttackersPerAirTarget = 3, MaxFlightAttackersPerGroundTarget = 2;

    /// <summary>An attacker that has not destroyed its enemy after this many seconds no longer counts.</summary>
    private const float RegistrationExpiry = 60;

    /// <summary>For each unit under attack, times at which bots began to attack it; the oldest first.</summary>
    private readonly Dictionary<BaseInitSystem, Queue<float>> _attackerTimes = [];

    /// <summary>Game time at which the gunners of any bot last had a clear shot.</summary>
    public float LastFight { get; set; }

    public void Register(BaseInitSystem? target)
    {
        if (target is null)
            return;

        if (!_attackerTimes.TryGetValue(target, out Queue<float>? times))
            _attackerTimes.Add(target, times = []);
        times.Enqueue(GameTime.Now);
    }

    public void Unregister(BaseInitSystem? target)
    {
        if (target is null || !_attackerTimes.TryGetValue(target, out Queue<float>? times))
            return;

        times.TryDequeue(out _);
        if (times.Count == 0)
            _attackerTimes.Remove(target);
    }

    /// <summary>Whether this unit can have one more attacker.</summary>
    public bool CanAttack(BaseInitSystem? target, int maxAttackers = MaxAttackers) => target is not null && GetActiveCount(target) < maxAttackers;

    /// <summary>Whether this unit can have one more aircraft as an attacker. The limits are lower, since aircraft need more room.</summary>
    public bool CanFlightAttack(BaseInitSystem? target, bool isAirTarget) =>
        CanAttack(target, isAirTarget ? MaxFlightAttackersPerAirTarget : MaxFlightAttackersPerGroundTarget);

    public int GetActiveCount(BaseInitSystem target)
    {
        if (!_attackerTimes.TryGetValue(target, out Queue<float>? times))
            return 0;

        while (times.TryPeek(out float since) && GameTime.Now - since > RegistrationExpiry)
            times.Dequeue();
        return times.Count;
    }

    /// <summary>Forgets all attackers. Called on map unload.</summary>
    public void Clear() => _attackerTimes.Clear();

    protected override void OnFirstFrame() => GameLog.AddCommand("Bots", "What every bot is doing", ListBots);

    private static void ListBots()
    {
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (player.IsAlive && player.Vehicle is VehicleInitSystem vehicle && vehicle.vehicleComponents.battleVehiclePawn!.TryGetBehavior(out VehicleBotController? bot))
                GameLog.Info(LogModule.Battle, $"{player.NickName}: {bot.GetDebugLabel()}");
        }
    }
}

namespace Vantrel.Core;

/// <summary>Reports each kill to the mode, with the killer and the players who assisted.</summary>
public sealed class AssistTrackerPlugin : GameModePlugin
{
    /// <summary>Seconds after which a hit no longer counts as an assist.</summary>
    private const float AssistExpireTime = 30;

    /// <summary>Time of each attacker's last hit, by victim.</summary>
    private readonly Dictionary<BaseInitSystem, OrderedDictionary<BaseInitSystem, float>> _hits = [];
    private readonly List<AssistInfo> _assists = [];

    /// <param name="assists">Valid only during the call, since the list is reused.</param>
    public delegate void KillCallback(BaseInitSystem victim, BaseInitSystem killer, List<AssistInfo> assists);

    public event KillCallback? OnKill;

    protected override void OnStart()
    {
        Listen(GameEventManager.OnNewVehicleSpawned, OnSpawned);
        Listen(GameEventManager.OnNewVehicleDestroyed, OnDestroyed);
    }

    protected override void OnStop()
    {
        _hits.Clear();
    }

    private void OnSpawned(BaseInitSystem victim) => victim.basePawn?.OnDamaged.AddListener(hit => NoteHit(victim, hit.fireOwner?.baseInitSystem));

    private void NoteHit(BaseInitSystem victim, BaseInitSystem? attacker)
    {
        if (!IsRunning || attacker is null || attacker == victim)
            return;

        if (!_hits.TryGetValue(victim, out OrderedDictionary<BaseInitSystem, float>? attackers))
            _hits.Add(victim, attackers = []);
        attackers[attacker] = GameTime.Now;
    }

    private void OnDestroyed(BaseInitSystem victim)
    {
        if (!_hits.Remove(victim, out OrderedDictionary<BaseInitSystem, float>? attackers))
            return;

        BaseInitSystem killer = attackers.MaxBy(static hit => hit.Value).Key;
        _assists.Clear();
        foreach ((BaseInitSystem attacker, float hitAt) in attackers)
        {
            if (attacker != killer && attacker.Exists() && !attacker.IsDestroyed && GameTime.Now - hitAt <= AssistExpireTime && attacker.OwnerTeam != victim.OwnerTeam)
                _assists.Add(new AssistInfo(attacker, attacker.OwnerBattlePlayer));
        }

        OnKill?.Invoke(victim, killer, _assists);
    }

    /// <summary>An attacker of the victim, other than the killer.</summary>
    public readonly record struct AssistInfo(BaseInitSystem Attacker, AbstractBattlePlayer? AttackerPlayer);
}

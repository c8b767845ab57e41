using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

using Line = CrewVoiceManager.CrewVoiceType;

// Feedback of weapons and radar for all kinds of units, and the battle result.
public abstract partial class BasePlayerBehavior<T> : IBattleRecorder
{
    /// <summary>Milliseconds after which the crew reports the result of a shot.</summary>
    protected const int ResultDelay = 600;

    /// <summary>The rumble of a shot is its calibre as a fraction of the first value, but at most the second value.</summary>
    private const float FullRumbleCaliberMm = 300, MaxShotRumble = 0.5f;

    private BattleResult? _battleResult;
    private bool _isSavedBattleResult;
    private bool _radarVoiceWasActive;

    protected static CrewVoiceManager Crew => CrewVoiceManager.Instance;

    /// <summary>Whether the player starts in this unit, and has not entered or returned to it in the middle of a fight.</summary>
    protected bool IsNewUnit => !CameraRigOwner.IsLoaded;

    /// <summary>The unit's battle result. Available after <see cref="RecordBattle"/>.</summary>
    protected BattleResult Result => _battleResult!;

    /// <summary>Whether the unit is not the player's own, and the player has done no damage with it.</summary>
    private bool WasOnlyVisiting => !BaseInitSystem.IsLocalPlayer(CameraRigOwner.InstanceNetType) && Result is { damageList.Count: 0, destroyVehicleList.Count: 0 };

    public void TrySaveBattleResult()
    {
        if (_isSavedBattleResult || _battleResult is null || !BattleCountingRules.CountsAsLife(CameraRigOwner) || CameraRigOwner.IsAlive && WasOnlyVisiting)
            return;

        _isSavedBattleResult = true;
        BattleRewardData.battleRewardQueue.Enqueue(new BattleRewardData(_battleResult, new BattleTemporarilyResult(CameraRigOwner)));
    }

    protected static void Rumble(float strength, float seconds = 0.1f) => GamePadMotorManager.Instance.AddFeedback(strength, strength, seconds);

    /// <summary>Shows the damage of a player's shot inside its target.</summary>
    protected static void ShowInternalDamage(InternalModuleDamageInfo shot)
    {
        if (shot.knockdownType != ModuleKnockdownType.dead_body)
            InternalDamageReplayEvent.Raise(shot, isLocalPlayerKnockDown: false);
    }

    /// <summary>Shows from where a shot came. Ignores fires on board, since the attacker may be far away by now.</summary>
    protected static void ShowAttacker(OnDamagedCallback hit)
    {
        if (BulletUIDUtil.IsBullet(hit.bulletUid) && hit.fireOwner?.baseInitSystem is { } attacker)
            ShowHitDirection(hit.hitPosition - attacker.GetPosition(), isPierced: true);
    }

    protected static void ShowHitDirection(Vector3 direction, bool isPierced)
    {
        IndicatorEvent indicator = RecyclableVtrEvent.Get<IndicatorEvent>();
        indicator.inDir = direction;
        indicator.isPierced = isPierced;
        VtrEventManager.DispatchEvent(indicator);
    }

    /// <summary>
    /// Starts or continues the unit's battle result. If it counts, it is saved when the unit dies or is removed. Call while adding
    /// listeners.
    /// </summary>
    protected void RecordBattle()
    {
        _battleResult = CameraRigOwner.LeftBattleResult ?? CreateBattleResult(CameraRigOwner);
        CameraRigOwner.LeftBattleResult = null;
        _battleResult.Resume();
        Listen(CameraRigOwner.OnVehicleDestroyed, TrySaveBattleResult);
        Listen(CameraRigOwner.OnSceneNodeDestroyed, TrySaveBattleResult);
    }

    /// <summary>
    /// Leaves the result to the unit, which continues without the player. It is saved later, not now: the player may return, and saving
    /// pays the reward.
    /// </summary>
    private void LeaveBattleResult()
    {
        BaseInitSystem unit = CameraRigOwner;
        if (_isSavedBattleResult || !BattleCountingRules.CountsAsLife(unit))
            return;

        _battleResult?.OnBattleEnd();
        if (WasOnlyVisiting)
            return;

        unit.LeftBattleResult = _battleResult;
        unit.OnVehicleDestroyed.AddListener(unit.SaveLeftBattleResult);
        unit.OnSceneNodeDestroyed.AddListener(unit.SaveLeftBattleResult);
    }

    protected void RecordKill(BaseInitSystem victim)
    {
        Result.destroyVehicleList.Add(victim.Exists() ? victim.VehicleName : "Vehicle");
        Crew.PlayKillEffect(victim);
    }

    protected void RecordShot(IBaseFireSystem weapon, BulletFiredInfo shot, BulletData? shell)
    {
        Result.AddBulletCost(weapon, shot);
        Rumble(MathF.Min((shell?.caliber ?? 0) / FullRumbleCaliberMm, MaxShotRumble), seconds: 0.2f);
    }

    /// <summary>
    /// Switches the radar of a new unit off if the player's settings say so, and lets the crew report its state from now on. Call while
    /// adding listeners.
    /// </summary>
    protected void TakeOverRadar()
    {
        if (CameraRigOwner.GetRadarSystem() is not { } radar)
            return;

        if (IsNewUnit && radar.IsActive && !CommonDataManager.Instance.GetMiscSetting().autoRadarOnSpawn.ToBool())
            radar.SetWorkModeOff();
        _radarVoiceWasActive = radar.IsActive;
        Listen(radar.OnRadarStateChanged, SayRadarState);
        Listen(radar.OnRadarLockChanged, SayRadarLock);
        Listen(radar.OnChaffDeployed, (_, _, _, _) => Crew.PlayVoice(Line.Radar, CrewVoiceParameters.ChaffDeployed));
        Listen(radar.OnRWRThreatReceived, SayRadarWarning);
    }

    private static void SayRadarLock(uint owner, bool isLocked, uint target) =>
        Crew.PlayVoice(Line.Radar, isLocked ? CrewVoiceParameters.RadarLockGained : CrewVoiceParameters.RadarLockLost);

    private static void SayRadarWarning(ERWRThreatType threat, BaseInitSystem? source)
    {
        if (threat is ERWRThreatType.Lock or ERWRThreatType.Missile)
            Crew.PlayVoice(Line.Radar, CrewVoiceParameters.RadarWarning);
    }

    private void SayRadarState(uint owner, ERadarWorkMode mode, ERadarSignalMode signal, int chaff)
    {
        bool isActive = mode != ERadarWorkMode.Off;
        if (isActive != _radarVoiceWasActive)
            Crew.PlayVoice(Line.Radar, CrewVoiceParameters.OnOff(_radarVoiceWasActive = isActive));
    }
}

using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

using Line = CrewVoiceManager.CrewVoiceType;

// What players of all kinds of units hear and feel of their weapons and their radar, and the record for the end of the battle.
public abstract partial class BasePlayerBehavior<T> : IBattleRecorder
{
    /// <summary>In milliseconds: the crew needs a moment to see what a shot did.</summary>
    protected const int ResultDelay = 600;

    /// <summary>A shell of so many millimetres would shake a gamepad as hard as it can; none does more than half of that.</summary>
    private const float FullRumbleCaliberMm = 300, MaxShotRumble = 0.5f;

    private BattleResult? _battleResult;
    private bool _isSavedBattleResult;
    private bool _radarVoiceWasActive;

    protected static CrewVoiceManager Crew => CrewVoiceManager.Instance;

    /// <summary>The battle begins in it for the player, who has not come into it, or back, in the middle of a fight.</summary>
    protected bool IsNewUnit => !CameraRigOwner.IsLoaded;

    /// <summary>There from <see cref="RecordBattle"/> on.</summary>
    protected BattleResult Result => _battleResult!;

    /// <summary>Nobody pays the repair of a friend's unit for a look out of it.</summary>
    private bool WasOnlyVisiting => !BaseInitSystem.IsLocalPlayer(CameraRigOwner.InstanceNetType) && Result is { damageList.Count: 0, destroyVehicleList.Count: 0 };

    public void TrySaveBattleResult()
    {
        if (_isSavedBattleResult || _battleResult is null || !BattleCountingRules.CountsAsLife(CameraRigOwner) || CameraRigOwner.IsAlive && WasOnlyVisiting)
            return;

        _isSavedBattleResult = true;
        BattleRewardData.battleRewardQueue.Enqueue(new BattleRewardData(_battleResult, new BattleTemporarilyResult(CameraRigOwner)));
    }

    protected static void Rumble(float strength, float seconds = 0.1f) => GamePadMotorManager.Instance.AddFeedback(strength, strength, seconds);

    /// <summary>Shows what a shot of the player did inside its target.</summary>
    protected static void ShowInternalDamage(InternalModuleDamageInfo shot)
    {
        if (shot.knockdownType != ModuleKnockdownType.dead_body)
            InternalDamageReplayEvent.Raise(shot, isLocalPlayerKnockDown: false);
    }

    /// <summary>Not for a fire on board: whoever lit it may be far away by now.</summary>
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

    /// <summary>Goes on with the unit's record, and saves it when the unit dies or leaves. Among the listeners.</summary>
    protected void RecordBattle()
    {
        _battleResult = CameraRigOwner.LeftBattleResult ?? CreateBattleResult(CameraRigOwner);
        CameraRigOwner.LeftBattleResult = null;
        _battleResult.Resume();
        Listen(CameraRigOwner.OnVehicleDestroyed, TrySaveBattleResult);
        Listen(CameraRigOwner.OnSceneNodeDestroyed, TrySaveBattleResult);
    }

    /// <summary>The unit goes on without the player. Its record is saved at its end, not now: the player may come back, and saving pays.</summary>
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

    /// <summary>The crew reports what the unit's radar does, which is off in a new unit unless the player wants it on. Among the listeners.</summary>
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

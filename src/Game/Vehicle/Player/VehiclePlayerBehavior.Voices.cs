namespace Vantrel.Core;

using Line = CrewVoiceManager.CrewVoiceType;

// Events on which the crew speaks.
public sealed partial class VehiclePlayerBehavior
{
    /// <summary>In seconds: minimum reload time of a single round that the crew reports, and minimum interval between its reports of shots.</summary>
    private const float MIN_RELOAD_DURATION_FOR_VOICE = 2, SHOT_FIRED_VOICE_COOLDOWN = 5;

    /// <summary>In milliseconds: delays before the crew speaks.</summary>
    private const int GreetingDelay = 1000, EnemyFireDelay = 750;

    /// <summary>Indices of the recordings for active protection.</summary>
    private const int InterceptSucceeded = 2, InterceptFailed = 3;

    /// <summary>Number of fires that the player has started and that still burn, by the index of the victim.</summary>
    private readonly Dictionary<long, int> _enemyFireCounts = [];

    private float _greetingTime;
    private float _lastShotFiredVoiceTime = float.NegativeInfinity;

    private static void Say(Line line, int? situation)
    {
        if (situation is { } known)
            Crew.PlayVoice(line, known);
    }

    private static void SayState(Line line, bool isOn) => Crew.PlayVoice(line, CrewVoiceParameters.OnOff(isOn));

    private static void SayThermalState(bool isOn) => SayState(Line.ThermalState, isOn);

    private static void SayViewState(ECameraZoomType view) => SayState(Line.ViewState, view == ECameraZoomType.Binocular);

    private static void SayTargetState(bool isLocked) => SayState(Line.TargetState, isLocked);

    private static void SayLockFailed() => Say(Line.TargetState, CrewVoiceParameters.LockFailed);

    private static void SayModuleDamaged(InternalModule module, IBaseFireSystem? weapon, float damage)
    {
        if (!module.Component!.IsModuleDestroyed())
            return;

        if (module.IsCrew)
            Say(Line.CrewKilled, CrewVoiceParameters.MapCrewRoleToSndxIndex(module));
        else
            Say(Line.ModuleDamage, CrewVoiceParameters.MapModuleTypeToSndxIndex(module.moduleType));
    }

    private static void SayModuleRepaired(InternalModule module) => Say(Line.ModuleRepair, CrewVoiceParameters.MapModuleTypeToSndxIndex(module.moduleType));

    private static void SayCrewTakenOver(InternalModule module)
    {
        if (module is { IsCrew: true, Component: { SubstituteInternalModule: not null } seat } && seat.IsModuleDestroyed())
            Say(Line.CrewTakenOver, CrewVoiceParameters.MapCrewRoleToSndxIndex(module));
    }

    private static void SayIntercept(APSInterceptInfo shot) => Say(Line.Aps, shot.isSuccessful ? InterceptSucceeded : InterceptFailed);

    private void Greet()
    {
        Crew.Initialize(Vehicle.CurPlayerStateParam.nationType, Vehicle.commanderCrewData.Get(), isForce: false);
        if (!IsNewUnit)
            return;

        Crew.PlayVoiceDelayed(Line.StartBattle, Vehicle.groundType == EGroundControlType.Ship ? CrewVoiceParameters.SeaBattle : CrewVoiceParameters.LandBattle, GreetingDelay);
        _greetingTime = GameTime.Now + GreetingDelay / 1000f;
    }

    private void AddVoiceListeners()
    {
        Listen<TankCrewSightSkillEvent>(static range => Say(Line.TargetDistance, CrewVoiceParameters.BucketTargetDistance(range.FireDistance)));
        Listen(SmokeAreaManager.Instance.OnSmokeCreated, SaySmoke);
        Listen(VehicleOilFireBuff.OnAnyFireStarted, SayFireStarted);
        Listen(VehicleOilFireBuff.OnAnyFireExtinguished, SayFireExtinguished);
        Listen(_fireAssist!.OnToggleLockTargetState, SayTargetState);
        Listen(_fireAssist.OnLockTargetFailed, SayLockFailed);
        if (Vehicle.IsLoaded)
            ListenToModules();
        else
            Listen(Vehicle.OnVehicleLoaded, ListenToModules);

        TakeOverRadar();
    }

    private void ListenToModules()
    {
        foreach (InternalModule module in Vehicle.ModuleManager?.InternalModules ?? [])
        {
            if (module.Component is not { } state)
                continue;

            Listen(state.OnDamaged, SayModuleDamaged);
            Listen(state.OnRepaired, SayModuleRepaired);
            Listen(state.OnSubstituted, SayCrewTakenOver);
        }

        foreach (VehicleApsAttachment launcher in Parts.GetAttachments<VehicleApsAttachment>())
            Listen(launcher.Component?.OnIntercepted, SayIntercept);
    }

    private void AddGunVoices(TankFire gun, Listener listener)
    {
        listener.Listen(gun.OnNotPierced, SayNotPierced);
        listener.Listen(gun.OnRicochet, SayRicochet);
        listener.Listen(gun.OnFired, SayShotFired);
        listener.Listen(gun.OnToggleBulletID, SayShellSelected);
        listener.Listen(ReloadEventOf(gun), SayLoaded);
    }

    private static StableEvent<IBaseFireSystem>? ReloadEventOf(TankFire gun) => gun.ReloadPlugin switch
    {
        SimpleReloadPlugin simple => simple.OnReloaded,
        MagazineReloadPlugin magazine => magazine.OnReloadMegaComplete,
        DrumReloadPlugin drum => drum.OnDrumReloaded,
        _ => null
    };

    private bool IsMachineGun(IBaseFireSystem weapon) =>
        weapon != Parts.mainTankFire && weapon is TankFire { currentBullet.caliber: < MinFeltCaliberMm };

    private void SayNotPierced(IBaseFireSystem weapon, int damage)
    {
        if (!IsMachineGun(weapon))
            Crew.PlayVoiceDelayed(Line.ArmorNotPierced, ResultDelay);
    }

    private void SayRicochet(IBaseFireSystem weapon)
    {
        if (!IsMachineGun(weapon))
            Crew.PlayVoiceDelayed(Line.ArmorRicochet, ResultDelay);
    }

    private void SayShotFired(IBaseFireSystem weapon, long index)
    {
        if (weapon != Parts.mainTankFire || Parts.mainTankFire.currentBullet is not { caliber: >= MinFeltCaliberMm } ||
            GameTime.RealNow - _lastShotFiredVoiceTime < SHOT_FIRED_VOICE_COOLDOWN)
            return;

        _lastShotFiredVoiceTime = GameTime.RealNow;
        Crew.PlayVoice(Line.ShotFired);
    }

    private void SayShellSelected(TankFire gun, int kind)
    {
        if (gun == Parts.mainTankFire)
            Say(Line.AmmoSelect, CrewVoiceParameters.MapBulletWarHeadToSndxIndex(gun.currentBullet?.GetWarHead()));
    }

    private void SayLoaded(IBaseFireSystem weapon)
    {
        bool isWorthAWord = weapon == Parts.mainTankFire && Parts.mainTankFire.ReloadPlugin switch
        {
            SimpleReloadPlugin => Parts.mainTankFire.GetReloadTime() >= MIN_RELOAD_DURATION_FOR_VOICE,
            DrumReloadPlugin drum => drum.GetDrumActiveID() == 0,
            _ => true
        };

        // The first round is loaded at once, and its report would replace the greeting.
        if (isWorthAWord && GameTime.Now > _greetingTime)
            Crew.PlayVoice(Line.AmmoLoaded);
    }

    private void SaySmoke(CreateSmokeParameter smoke)
    {
        if (smoke.Vehicle == Vehicle)
            Crew.PlayVoice(Line.SmokeDeployed);
    }

    private void SayFireStarted(BaseInitSystem victim, IBaseFireSystem? weapon)
    {
        if (victim == Vehicle)
        {
            SayState(Line.VehicleFire, true);
        }
        else if (weapon?.baseInitSystem == Vehicle)
        {
            int fires = _enemyFireCounts[victim.GetIndex()] = _enemyFireCounts.GetValueOrDefault(victim.GetIndex()) + 1;
            if (fires == 1)
                Crew.PlayVoiceDelayed(Line.EnemyOnFire, EnemyFireDelay);
        }
    }

    private void SayFireExtinguished(BaseInitSystem victim, IBaseFireSystem? weapon)
    {
        if (victim == Vehicle && Vehicle.VehicleBuffContainer?.GetBuff<VehicleOilFireBuff>() is null)
            SayState(Line.VehicleFire, false);
        else if (weapon?.baseInitSystem == Vehicle && _enemyFireCounts.Remove(victim.GetIndex(), out int fires) && fires > 1)
            _enemyFireCounts[victim.GetIndex()] = fires - 1;
    }

    private void ResetVoices()
    {
        _enemyFireCounts.Clear();
        _lastShotFiredVoiceTime = float.NegativeInfinity;
        _greetingTime = 0;
    }
}

namespace Vantrel.Core;

// Triggers, turrets and range finding.
public sealed partial class VehiclePlayerBehavior
{
    /// <summary>Guns with a key of their own.</summary>
    private readonly List<TankFire> _separateFires = [];

    /// <summary>The listeners for each gun's events. Those of a removed drone's guns stay, since their last shots still count.</summary>
    private readonly Dictionary<TankFire, Listener> _gunListeners = [];
    private TurretTransformTargetProvider? _targetProvider;

    /// <summary>The main trigger: fires the main gun, and others that are set to fire with it.</summary>
    public void TryMainFire()
    {
        if (MouseLockManager.Instance.IsPointing)
            return;

        foreach (TankFire gun in Parts.tankfireList)
        {
            if (gun == Parts.mainTankFire || gun.tankFireParam is { canFireIfMainClick: true })
                TryFireInGroup(gun);
        }
    }

    /// <summary>The second trigger: fires loaded guns whose turn it is, except by default the main gun and guns with a button of their own.</summary>
    public void TrySubsFire()
    {
        if (MouseLockManager.Instance.IsPointing || IsArriving)
            return;

        bool firesAll = CommonDataManager.Instance.GetControlSetting().separateFireButtonFireOnSub.ToBool();
        foreach (TankFire gun in Parts.tankfireList)
        {
            TankFireParameter data = gun.tankFireParam!;
            if (!gun.IsReloaded() || Parts.tankFireFireGroupManager.GunOnTurn(gun) != gun || gun == Parts.mainTankFire && !data.canFireIfSubClick || !firesAll && HasOwnButton(data))
                continue;

            gun.Fire();
            if (data.canBrakeSubFireLoop)
                return;
        }
    }

    /// <summary>Fires the gun, or the one of its group whose turn it is.</summary>
    public void TryFireInGroup(TankFire tankFire)
    {
        if (!IsArriving)
            Parts.tankFireFireGroupManager.GunOnTurn(tankFire).Fire();
    }

    /// <summary>Lets the crew measure the range. Restarts a measurement in progress.</summary>
    public void AutoChangeFireAngle()
    {
        if (GameDataManager.DispersionMode || Vehicle.VehicleBuffContainer is not { } buffs || Parts.mainTankFire is not { } gun ||
            gun.GetTurretController() is { IsLaidFromAbove: true })
            return;

        PlayerStateParameter state = Vehicle.CurPlayerStateParam;
        (float duration, bool isAutomatic) = GameDataManager.RangeFinder switch
        {
            EGameDifficult.Arcade => (0.5f, true),
            EGameDifficult.Realistic => (MeasuringTime(state), state.isAutoGunElevation),
            _ => (1, false)
        };
        buffs.RemoveBuff(buffs.GetBuff<TankCrewSightSkillBuff>(), interrupted: true);
        TankCrewSightSkillBuff measuring = RecycleClassManager.Get<TankCrewSightSkillBuff>();
        measuring.RefreshProperty(duration, isAutomatic, gun);
        buffs.AddBuff(measuring);
    }

    /// <summary>The gun's own key; null if it has none.</summary>
    public static InputAction? KeyOf(TankFireParameter gun)
    {
        GameControl.VehicleBaseActions keys = InputActionManager.Instance.gameControl.VehicleBase;
        return gun.separateFireShortKeyType switch
        {
            ESeparateFireShortKeyType.F4 => keys.F4,
            ESeparateFireShortKeyType.F5 => keys.F5,
            ESeparateFireShortKeyType.F6 => keys.F6,
            ESeparateFireShortKeyType.F7 => keys.F7,
            ESeparateFireShortKeyType.F8 => keys.F8,
            ESeparateFireShortKeyType.F9 => keys.F9,
            _ => null
        };
    }

    private static float MeasuringTime(PlayerStateParameter state) => state.sightDistanceType switch
    {
        ESightDistanceType.None => 5,
        ESightDistanceType.Standard => 3,
        ESightDistanceType.XRay => 0.75f,
        ESightDistanceType.Instant => 0.1f,
        ESightDistanceType.Custom => state.customSightDistanceDuration,
        _ => 1
    };

    private bool HasOwnButton(TankFireParameter gun) => gun.isEnableSeparateFireButton ||
        gun.isEnableFireGroup && Parts.tankFireFireGroupManager.IsGroupSeparateButton(gun.fireGroupParm.groupID);

    private void TrySeparateFireShortkey()
    {
        foreach (TankFire gun in _separateFires)
        {
            if (KeyOf(gun.tankFireParam!) is { IsPressed: true })
                TryFireInGroup(gun);
        }
    }

    private void RegisterTankFire(TankFire gun)
    {
        // Stop the earlier listener first: a drone's gun is added repeatedly.
        _gunListeners.GetValueOrDefault(gun)?.StopAllListening();
        Listener listener = _gunListeners[gun] = new Listener();
        listener.Listen(gun.OnDamaged, HandleTankFireOnDamaged);
        listener.Listen(gun.OnDestroyed, RecordKill);
        listener.Listen(gun.OnBulletFired, HandleTankFireOnBulletFired);
        listener.Listen(gun.OnDamagedInternalModule, ShowInternalDamage);
        AddGunVoices(gun, listener);
        if (gun.tankFireParam is { separateFireShortKeyType: not ESeparateFireShortKeyType.None })
            _separateFires.Add(gun);
    }

    private void FollowGuns(ObservedList<TankFire> guns, ListChangedEventArgs<TankFire> change)
    {
        if (change.Action == ListChangedAction.Add)
            RegisterTankFire(change.Item);
        else if (change.Action == ListChangedAction.Remove)
            _separateFires.Remove(change.Item);
    }

    private void FollowTurrets(ObservedList<TurretController> turrets, ListChangedEventArgs<TurretController> change)
    {
        if (_targetProvider is null)
            return;

        if (change.Action == ListChangedAction.Add)
            change.Item.AddTargetProvider(_targetProvider);
        else if (change.Action == ListChangedAction.Remove)
            change.Item.RemoveTargetProvider(_targetProvider);
    }

    private void ResetFiring()
    {
        _separateFires.Clear();
        _targetProvider = null;
    }
}

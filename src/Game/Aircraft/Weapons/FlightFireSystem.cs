using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct FlightFireSystemConfig
{
    public FlightInitSystem? flightInitSystem;
    public long fireIndex;

    /// <summary>Sound of the weapon, shared by its group; null if it has none.</summary>
    public FlightFireSndxComponent? sndxComponent;
    public Transform? ffPoint;

    /// <summary>The visible bomb or rocket, if any.</summary>
    public SceneObject? store;
    public FlightFireData? fireData;
    public RigidBody? planeRigid;
}

/// <summary>One gun, bomb rack or rocket rail of an aircraft.</summary>
public sealed class FlightFireSystem : ReloadableFireSystem<FlightFireSystemConfig>, IUpdatable, ILateUpdatable
{
    /// <summary>The recoil force in newtons is this value times the shell's recoil, times the seconds of a physics step.</summary>
    private const float RecoilForce = 5000;

    /// <summary>Seconds from the last shot to a full magazine, by <see cref="FlightFireData.KeyType"/>.</summary>
    private static readonly float[] ReloadTimes = [12, 20, 24, 24];

    private double _lastFireTime = double.NegativeInfinity;

    /// <summary>Heat of the weapon: seconds of fire from which it has not cooled down yet.</summary>
    private float _fireTimes;
    private long _shotCount;
    private bool _isHandingOver;

    /// <summary>Raised in every frame in which the trigger of an enabled weapon is held, with or without a shot.</summary>
    public event Action? OnFirePressed;

    public PropValue<bool> isFirePressed { get; } = new();
    public bool canFire { get; set; } = true;

    /// <summary>In a group that fires in turn: whether this weapon is next, and the one that follows it.</summary>
    public bool isInFireTurn { get; set; }
    public FlightFireSystem? nextFireSystem { get; set; }

    /// <summary>Index of the next round in the belt.</summary>
    public int currentBulletChainID { get; private set; }

    public FlightInitSystem flightInitSystem => Config.flightInitSystem!;
    public FlightFireData fireData => Config.fireData!;
    public Transform ffPoint => Config.ffPoint!;
    public RigidBody planeRigid => Config.planeRigid!;

    private bool IsReadyToFire => !IsBulletOut(0) && !IsWeaponDamaged && IsInRangeFire();
    private FlightMagazineReloadPlugin Magazine => (FlightMagazineReloadPlugin)ReloadPlugin!;

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(flightInitSystem);
        SetIndex(Config.fireIndex);
        baseReloadTime = ReloadTimes[(int)fireData.keyType];
        baseDispersion = fireData.dispersion;
        bulletDataList.AddRange(fireData.Bullets);
        SetBulletCounts([fireData.capacity]);
        ReloadPlugin = new FlightMagazineReloadPlugin(this, fireData.capacity);
    }

    public void Update(float dt)
    {
        if (!canFire)
            return;

        if (isFirePressed.Get())
        {
            if (!fireData.isFireTurns)
                PullTrigger();
            else if (isInFireTurn)
                FireInTurn();
            OnFirePressed?.Invoke();
        }

        if (_fireTimes >= 0)
            _fireTimes -= dt;
        Magazine.TickReload();
        if (Magazine.TryCompleteMagazineReload())
            RestoreAmmunition();
    }

    public void LateUpdate(float dt)
    {
        Config.store?.Active = !IsBulletOut(0);

        // Pass the turn on only after all weapons have updated, or one press would fire the whole group within a frame.
        if (_isHandingOver)
            nextFireSystem!.isInFireTurn = true;
        _isHandingOver = false;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        OnFirePressed = null;
        isFirePressed.Reset();
        canFire = true;
        isInFireTurn = _isHandingOver = false;
        nextFireSystem = null;
        currentBulletChainID = 0;
        _lastFireTime = double.NegativeInfinity;
        _fireTimes = _shotCount = 0;
    }

    /// <summary>Fires one shot, even if the weapon is not ready.</summary>
    /// <param name="createBullet">False if the projectile is created elsewhere.</param>
    public void FireMethod(bool createBullet)
    {
        _fireTimes += fireData.fireRate;
        if (createBullet)
        {
            long uid = BulletUIDUtil.EncodeUID(flightInitSystem.GetIndex(), GetIndex(), _shotCount++, currentBulletChainID);
            CreateBullet(uid, ffPoint.Position, ffPoint.Rotation, Vector3.Zero, gravity: true, isFakeFire);
        }

        Recoil(GetCurrentBulletFromChain().fireRecoil);
        _lastFireTime = GameTime.Exact;
        if (!IsBulletOut(0))
            bulletCountList[0]--;
        currentBulletChainID = (currentBulletChainID + 1) % bulletDataList.Count;
        PlayFirePresentation();
        try
        {
            OnFired.Invoke(this, GetIndex());
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, "OnFired listener threw:", e);
        }
    }

    /// <summary>Plays the sound of a shot.</summary>
    public void PlayFirePresentation() => Config.sndxComponent?.Play();

    public int GetCurrentCapacity() => bulletCountList[0];
    public (bool isReloading, float secondsLeft, float progress) GetReloadStatus() => (IsBulletOut(0), Magazine.GetReloadLeftTime(), Magazine.GetReloadProgress());
    public BulletData GetCurrentBulletFromChain() => bulletDataList[currentBulletChainID];
    public Vector3 GetPlaneVelocity() => planeRigid.Velocity;
    public bool IsShownBombPredictPoint() => bulletDataList.Exists(static shell => shell is IBombType or ITorpedoType);
    public override Transform GetFFPoint() => ffPoint;
    public override Transform GetFireEffectPoint() => ffPoint;

    /// <summary>Whether the weapon points closely enough at the turrets' target. Always true for groups that do not require it.</summary>
    public bool IsInRangeFire()
    {
        if (!fireData.isInRangeFire)
            return true;

        Vector3 wanted = flightInitSystem.flightComponents.turretTarget!.Position - ffPoint.Position;
        return Turn.Between(wanted, ffPoint.Forward) <= fireData.inRangeFireDegree;
    }

    /// <summary>Pulls the trigger of this weapon, or of the next one in the group that is ready.</summary>
    private void FireInTurn()
    {
        FlightFireSystem weapon = this;
        while (!weapon.IsReadyToFire)
        {
            weapon = weapon.nextFireSystem!;
            if (weapon == this)
                return;
        }

        if (weapon.PullTrigger())
            (isInFireTurn, weapon._isHandingOver) = (false, true);
    }

    /// <summary>Fires if the weapon is ready and its next shot is due. Returns whether it has fired.</summary>
    private bool PullTrigger()
    {
        if (!IsReadyToFire || !IsShotDue(out float waited))
            return false;

        // At low frame rates, the fastest guns have to fire several shots in a frame. Weapons without a fire rate fire once a frame.
        do
        {
            FireMethod(createBullet: true);
            _lastFireTime -= BaseReloadPlugin.GetExcessTime(waited, fireData.fireRate);
        }
        while (fireData is { isFireTurns: false, fireRate: > 0 } && !IsBulletOut(0) && IsShotDue(out waited));
        return true;
    }

    private bool IsShotDue(out float waited)
    {
        waited = AmmoShellReloadDeltaTimeBuffedCoff.GetBuffValue((float)Math.Min(GameTime.Exact - _lastFireTime, 1e6));
        return waited >= fireData.fireRate && _fireTimes < fireData.fireEndureTime;
    }

    /// <summary>
    /// Applies the recoil at the muzzle's simulated pose. Between two steps, the muzzle
    /// is drawn metres behind it, and a force from there would turn the aircraft.
    /// </summary>
    private void Recoil(float strength)
    {
        Transform drawn = planeRigid.Transform;
        Vector3 position = planeRigid.Position + Vector3.Transform(drawn.ToLocal(ffPoint.Position), planeRigid.Rotation);
        Vector3 direction = Vector3.Transform(drawn.DirectionToLocal(ffPoint.Forward), planeRigid.Rotation);
        planeRigid.AddForceAtPosition(direction * (-RecoilForce * strength * Physics.FixedStep), position);
    }
}

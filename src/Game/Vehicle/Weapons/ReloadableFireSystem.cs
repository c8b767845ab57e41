using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>A weapon that has to be reloaded. It can have several kinds of shells, and fire short bursts.</summary>
[LuaApi]
public abstract class ReloadableFireSystem<T> : BaseFireSystem<T>, IReloadContext where T : struct
{
    private long _reloadFireIndex;

    // State of the current burst.
    private int _slotRemaining;
    private float _slotTimer;
    private bool _slotCreateBullet;

    public BaseReloadPlugin? ReloadPlugin { get; protected set; }
    public float baseReloadTime { get; protected set; }
    public float baseDispersion { get; protected set; }

    /// <summary>Whether each shot is a burst of several shells.</summary>
    public bool hasSlot { get; protected set; }

    /// <summary>Number of shells in a burst.</summary>
    public float slotCount { get; protected set; }

    /// <summary>Duration of a burst, in seconds.</summary>
    public float slotDuration { get; protected set; }

    /// <summary>The kinds of shells. The id of a projectile contains its kind's index in this list.</summary>
    public List<BulletData> bulletDataList { get; } = [];

    /// <summary>Index of the selected kind of shell in <see cref="bulletDataList"/>.</summary>
    public int currentBulletId { get; protected set; }

    /// <summary>Number of shells left, of each kind or in all.</summary>
    public int[] bulletCountList { get; private set; } = [];

    /// <summary>Number of shells in a full stock, of each kind or in all.</summary>
    public int[] defaultBulletCountList { get; private set; } = [];

    /// <summary>Order in which kinds of shells are selected; null for the order of <see cref="bulletDataList"/>.</summary>
    public int[]? preferredBulletOrder { get; protected set; }

    /// <summary>The next shell of the selected kind; null for a gun without shells.</summary>
    public BulletData? currentBullet => GetBulletAtIndex(currentBulletId)?.GetActualBullet(GetNextBulletUID());

    float IReloadContext.BaseReloadTime => baseReloadTime;
    protected virtual bool IsOwnerDestroyed => baseInitSystem is not { IsDestroyed: false };
    protected internal bool HasNothingToFire => IsBulletOut(currentBulletId) && ReloadPlugin is not { HoldsPaidShots: true };

    private bool IsBursting => _slotRemaining > 0;

    /// <summary>Where shots and their flash appear.</summary>
    public abstract Transform? GetFireEffectPoint();

    public override BulletData? GetBulletAtIndex(int index) => index >= 0 && index < bulletDataList.Count ? bulletDataList[index] : null;

    public bool IsReloaded() => !HasNothingToFire && ReloadPlugin is { } plugin && plugin.IsReloaded();
    public float GetReloadProgress() => HasNothingToFire ? 0 : ReloadPlugin?.GetReloadProgress() ?? 0;
    public float GetReloadTime() => GetReloadSpeedBuffedValue(baseReloadTime);
    public float GetReloadSpeedBuffedValue(float baseValue) => ReloadSpeedBuffedCoff.GetBuffValue(baseValue);
    public bool IsBulletOut(int index) => index < 0 || index >= bulletCountList.Length || bulletCountList[index] < 1;
    public bool IsQuickReload() => currentBullet is { maxCapability: < 1 };
    public void ConsumeBullet() => bulletCountList[currentBulletId] = Math.Max(0, bulletCountList[currentBulletId] - 1);

    public void CheckBulletCount()
    {
        if (IsBulletOut(currentBulletId))
            TrySelectBullet();
    }

    /// <summary>Selects another kind of shell, unless it has run out.</summary>
    public virtual void SelectBullet(int selectId)
    {
        if (selectId == currentBulletId || selectId >= bulletDataList.Count || IsBulletOut(selectId))
            return;

        currentBulletId = selectId;
        ReloadPlugin?.OnSelectBullet();
    }

    /// <summary>Refills the stock of shells.</summary>
    public void RestoreAmmunition()
    {
        bulletCountList = [.. defaultBulletCountList];
        OnBulletCountChanged.Invoke();
    }

    /// <summary>Fires, if the weapon is ready. In a replay, it does not have to be reloaded first.</summary>
    /// <param name="createBullet">False to show only the shot, if its projectile is created separately.</param>
    public void DispatchFire(bool createBullet)
    {
        if (IsBursting || ReloadPlugin is null)
            return;

        // A shot without a projectile of its own was already checked by the shooter's client. The state known here lags behind.
        if (createBullet && (HasNothingToFire || !ReloadPlugin.IsReloaded() && !isReplay || !OnTryFire()))
            return;

        ReloadPlugin.OnPreFire();
        OnBeforeFired();
        int shots = hasSlot ? Math.Max(IntMath.Truncate(slotCount), 1) : 1;
        FireOneRound(createBullet);
        _slotRemaining = shots - 1;
        _slotTimer = 0;
        _slotCreateBullet = createBullet;
        if (!IsBursting)
            CompleteShot();
    }

    // For replays.
    public int[] GetReplayBulletCounts() => [.. bulletCountList];
    public float GetReplayReloadProgress() => ReloadPlugin?.GetReloadProgress() ?? 0;
    public int GetReplayReloadState() => ReloadPlugin?.GetReplayState() ?? 0;

    public void ApplyReplayWeaponState(int bulletIndex, ReadOnlySpan<int> bulletCounts, float reloadProgress, int reloadState)
    {
        currentBulletId = Math.Clamp(bulletIndex, 0, Math.Max(bulletDataList.Count - 1, 0));
        bulletCounts[..Math.Min(bulletCounts.Length, bulletCountList.Length)].CopyTo(bulletCountList);
        ReloadPlugin?.ApplyReplayState(reloadProgress, reloadState);
        OnBulletCountChanged.Invoke();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ReloadPlugin = null;
        baseReloadTime = baseDispersion = 0;
        hasSlot = false;
        slotCount = slotDuration = 0;
        bulletDataList.Clear();
        currentBulletId = 0;
        bulletCountList = defaultBulletCountList = [];
        preferredBulletOrder = null;
        _reloadFireIndex = 0;
        _slotRemaining = 0;
        _slotTimer = 0;
        _slotCreateBullet = false;
    }

    /// <summary>Updates the current burst or the reload. Called once a frame.</summary>
    protected void UpdateReloadSystem()
    {
        if (IsBursting)
            ContinueBurst();
        if (!IsBursting && !IsBulletOut(currentBulletId) && CanReload())
            ReloadPlugin?.TickReload();
    }

    protected void SetBulletCounts(int[] counts)
    {
        defaultBulletCountList = counts;
        bulletCountList = [.. counts];
    }

    protected virtual bool CanReload() => true;

    /// <summary>Whether the fire group allows a shot now.</summary>
    protected virtual bool OnTryFire() => true;

    /// <summary>Called before and after a shot or a burst.</summary>
    protected virtual void OnBeforeFired() { }
    protected virtual void OnAfterFired() { }

    /// <summary>Corrects the direction of the shot, given the rotation of the muzzle.</summary>
    protected virtual Quaternion GetCalculatedFireRotation(Quaternion originalFireRot) => originalFireRot;

    /// <summary>Deviation that 95 % of the shots stay within, in metres at 100 metres.</summary>
    protected virtual float GetEffectiveDispersion() => baseDispersion;
    protected virtual bool UseGravityForBullet => true;

    /// <summary>A new projectile also hits anything between this point and the place where it appears.</summary>
    protected virtual Vector3 GetSweepStart(Vector3 firePos) => GetFFPoint()?.Position ?? firePos;

    /// <summary>Called after a shot, for sound, recoil and muzzle flash.</summary>
    protected virtual void OnPostBulletCreated(long bulletUid, BulletData bulletData) { }

    /// <summary>Launches a projectile of this weapon.</summary>
    /// <param name="bulletUid">Id of the projectile.</param>
    /// <param name="firePos">Where it appears.</param>
    /// <param name="fireRot">The direction of flight, without the deviation.</param>
    /// <param name="dispersionDir">Direction of flight relative to fireRot, with the deviation; zero for a random deviation.</param>
    /// <param name="gravity">Whether gravity pulls it down.</param>
    /// <param name="isFakeBullet">Whether it does no damage.</param>
    public void CreateBullet(long bulletUid, Vector3 firePos, Quaternion fireRot, Vector3 dispersionDir, bool gravity, bool isFakeBullet)
    {
        BulletUIDUtil.DecodeUID(bulletUid, out _, out _, out _, out long kind);
        if (GetBulletAtIndex((int)kind) is not { } entry)
        {
            GameLog.Error(LogModule.Battle, $"CreateBullet: bulletTypeIndex {kind} out of range (count={bulletDataList.Count}), uid={bulletUid}");
            return;
        }

        BulletData shell = entry.GetActualBullet(bulletUid);
        ForgetDamageOf(bulletUid);
        if (BulletManager.Instance.GetBullet(shell) is { } bullet)
        {
            bullet.Position = firePos;
            bullet.Rotation = fireRot;
            bullet.IsFakeBullet = isFakeBullet;
            bullet.UseGravity = gravity;
            bullet.DispersionDir = dispersionDir;
            bullet.Dispersion = GetEffectiveDispersion();
            bullet.Initialize(bulletUid, this, shell, GetSweepStart(firePos));
            OnBulletFired.Invoke(new BulletFiredInfo { bulletUID = bulletUid, pos = firePos, rot = fireRot, dispersionDir = dispersionDir, useGravity = gravity });

            // The projectile may already have hit something and been reused by another gun.
            if (bullet.IsFlying(bulletUid))
                bullet.Execute();
        }

        OnPostBulletCreated(bulletUid, shell);
    }

    private long GetNextBulletUID() => BulletUIDUtil.EncodeUID(baseInitSystem?.GetIndex() ?? 0, GetIndex(), _reloadFireIndex, currentBulletId);

    private void ContinueBurst()
    {
        float interval = slotDuration / slotCount;
        _slotTimer += GameTime.Delta;
        while (_slotTimer >= interval && IsBursting)
        {
            _slotTimer -= interval;
            _slotRemaining--;
            if (IsOwnerDestroyed)
            {
                _slotRemaining = 0;
                return;
            }

            if (!FireOneRound(_slotCreateBullet))
                _slotRemaining = 0;
        }

        if (!IsBursting)
            CompleteShot();
    }

    /// <summary>Fires one round. Returns false after an exception. The shot still counts, since a broken shell must not jam the weapon.</summary>
    protected bool FireOneRound(bool createBullet)
    {
        if (!createBullet || GetFireEffectPoint() is not { } effectPoint || GetFFPoint() is not { } muzzle)
            return true;

        long uid = GetNextBulletUID();
        _reloadFireIndex++;
        try
        {
            CreateBullet(uid, effectPoint.Position, GetCalculatedFireRotation(muzzle.Rotation), Vector3.Zero, UseGravityForBullet, isFakeFire);
            return true;
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, "Failed to execute fire due to", e);
            return false;
        }
    }

    private void CompleteShot()
    {
        ReloadPlugin!.OnPostFire();
        OnFired.Invoke(this, GetIndex());
        CheckBulletCount();
        OnAfterFired();
    }

    private void TrySelectBullet()
    {
        for (int i = 0; i < bulletDataList.Count; i++)
        {
            int candidate = preferredBulletOrder is { } order && i < order.Length ? order[i] : i;
            if (IsBulletOut(candidate))
                continue;

            SelectBullet(candidate);
            return;
        }
    }
}

using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

// Feedback of hits, messages on the display, and the battle result.
public sealed partial class VehiclePlayerBehavior
{
    /// <summary>Minimum seconds between two collisions that are heard and felt.</summary>
    private const float CollisionInterval = 0.5f;

    /// <summary>Minimum seconds between two sounds of one kind for shots that did no harm.</summary>
    private const float minBeHitDuration = 0.5f;

    /// <summary>In kilometres an hour: relative speed from which collisions are loudest.</summary>
    private const float LoudestRam = 36;

    /// <summary>In millimetres: hits by smaller calibres do not shake the camera.</summary>
    private const int MinFeltCaliberMm = 20;
    private const float MaxHitShake = 0.15f;
    private const float CollisionRumble = 0.5f, StoppedShotRumble = 0.2f;

    private static readonly SoundEventRef RamSound = SoundEventRef.Named("weapons/armour-held");

    private float _lastCollisionTime;
    private float _lastRicochetTime = -minBeHitDuration, _lastNotBreakdownTime = -minBeHitDuration;

    /// <summary>The sound of a hit, preloaded so that it plays without delay.</summary>
    private SoundInstance _beHitInstance;

    private static BeHitSoundConfig HitSounds => GameRoot.GlobalCoreConfig.builtInSoundConfig.beHitSoundConfig;

    public void SupplyAmmunition(SupplyState supplyState, float duration)
    {
        ShowTimer(UIEvent.Restore, "SupplyAmmunitionTimer", supplyState, duration);
        if (supplyState == SupplyState.Complete)
            Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.SupplyAmmo);
    }

    public void SupplyHP(SupplyState supplyState, float duration)
    {
        ShowTimer(UIEvent.Repair, "SupplyHpTimer", supplyState, duration);
        if (supplyState == SupplyState.Complete)
            Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.RepairComplete);
    }

    public void WaterDrown(SupplyState supplyState, float duration) => ShowTimer(UIEvent.Message, "WaterDrownCountDown", supplyState, duration);

    public void OnCollisionEnter(Collision collision)
    {
        if (GameTime.Now - _lastCollisionTime < CollisionInterval)
            return;

        _lastCollisionTime = GameTime.Now;
        Rumble(CollisionRumble);
        float speed = collision.RelativeVelocity.Length() * Conversions.KmhPerMetreASecond;
        if (speed < DamageUtil.MinRamSpeedKmh || collision.Collider.Transform.Root.Object.Get<VehicleInitSystem>() is not { } other)
            return;

        SndxManager.Instance.AsyncPlayOneShot(RamSound, collision.Contacts[0].Point, MathF.Min(speed / LoudestRam, 1));
        if (GameDataManager.OfflineMode.Get() && GameDataManager.IsHpRequired && !other.IsDestroyed)
            DamageUtil.DoRamDamage(collision, Vehicle, other);
    }

    private static void ShowTimer(UIEvent line, string textKey, SupplyState state, float seconds)
    {
        if (state == SupplyState.Preparing)
        {
            UpdateMessageEvent update = RecyclableVtrEvent.Get<UpdateMessageEvent>();
            update.eEvent = line;
            update.content = LocalizationManager.Format(textKey, seconds);
            VtrEventManager.DispatchEvent(update);
            return;
        }

        VtrEventManager.DispatchEvent(new ActiveMessageEvent { eEvent = line, state = state == SupplyState.Start });
    }

    private void WarmUpHitSound(CancellationToken token) => SndxManager.Instance.WarmupEvent(HitSounds.beHitEvent, transform!.Position, sound =>
    {
        _beHitInstance = sound;
        SndxManager.Instance.AttachInstanceToSceneNode(sound, transform!);
    }, token);

    private void ReleaseHitSound()
    {
        if (SndxManager.IsValid)
            SndxManager.Instance.StopReleaseEvent(_beHitInstance, isImmediate: true);
    }

    private void HandleOnDamaged(OnDamagedCallback hit)
    {
        // Ignore damage by fire: fires have their own indicator, and the attacker may be far away by now.
        if (!BulletUIDUtil.IsBullet(hit.bulletUid))
            return;

        float size = (float)hit.damage / VehiclePawn!.defaultHP;
        Rumble(size);

        // In hit-point mode, the position of a hit is that of the whole vehicle. So report the side on which the shooter is.
        Vector3 side = GameDataManager.IsHpRequired ? hit.fireOwner?.baseInitSystem?.GetPosition() ?? hit.hitPosition : hit.hitPosition;
        Say(CrewVoiceManager.CrewVoiceType.VehicleHit, CrewVoiceParameters.BodyHitLocation(transform!.ToLocal(side)));
        if (!_beHitInstance.IsPlaying)
        {
            _beHitInstance.SetParameter(SndxParameterConst.HIT_SIZE, size);
            _beHitInstance.Start();
        }

        ShowAttacker(hit);
        if (hit.fireOwner is { baseInitSystem: not null } weapon)
            ShakeByHit(FindFelt(weapon, hit.bulletUid), isDamaging: true);
    }

    private void HandleOnRicocheted(OnRicochetedCallback hit) =>
        FeelStoppedShot(hit.fireOwner, hit.bulletUid, HitSounds.beHitRicochetEvent, ref _lastRicochetTime);

    private void HandleNotBreakDowned(OnNotBreakDownCallback hit)
    {
        Result.blockDamageList.Add(hit.damage);
        FeelStoppedShot(hit.fireOwner, hit.bulletUid, HitSounds.beHitNotPiercedEvent, ref _lastNotBreakdownTime);
    }

    private void FeelStoppedShot(IBaseFireSystem? weapon, long bulletUid, SoundEventRef sound, ref float lastTime)
    {
        if (weapon is not { baseInitSystem: { } attacker })
            return;

        BulletData? felt = FindFelt(weapon, bulletUid);
        if (felt is not null && GameTime.Now - lastTime > minBeHitDuration)
        {
            lastTime = GameTime.Now;
            SndxManager.Instance.AsyncPlayOneShot(sound, transform!.Position);
        }

        Rumble(StoppedShotRumble);
        ShowHitDirection(transform!.Position - attacker.GetPosition(), isPierced: false);
        ShakeByHit(felt, isDamaging: false);
    }

    /// <summary>The shell that hit; null if it is unknown or too small to shake the camera.</summary>
    private static BulletData? FindFelt(IBaseFireSystem weapon, long bulletUid)
    {
        BulletUIDUtil.DecodeUID(bulletUid, out _, out _, out _, out long kind);
        return weapon.GetBulletAtIndex((int)kind) is { caliber: >= MinFeltCaliberMm } shell ? shell : null;
    }

    private void ShakeByHit(BulletData? shell, bool isDamaging)
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        if (shell is null || !settings.shakeCameraOnHit.ToBool())
            return;

        float magnitude = shell.caliber / (isDamaging ? 450f : 750f) * settings.shakeCameraOnHitIntensity;
        _cameraPlugin?.StartShake(duration: 0.1f, Math.Clamp(magnitude, 0, MaxHitShake), dampingSpeed: 3);
    }

    private void HandleTankFireOnDamaged(int damage, Vector3 hitPoint)
    {
        Result.damageList.Add(damage);
        Crew.PlayVoiceDelayed(CrewVoiceManager.CrewVoiceType.ArmorPierced, ResultDelay);
    }

    private void HandleTankFireOnBulletFired(BulletFiredInfo shot)
    {
        PlayerLastBulletUid = shot.bulletUID;
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out long gun, out _, out _);
        if (Parts.indexTankFireMap.TryGetValue(gun, out TankFire? weapon))
            RecordShot(weapon, shot, weapon.currentBullet);
    }

    private void ResetFeedback()
    {
        _lastCollisionTime = 0;
        _lastRicochetTime = _lastNotBreakdownTime = -minBeHitDuration;
        _beHitInstance = default;
    }
}

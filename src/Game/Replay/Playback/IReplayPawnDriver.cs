using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Leads one unit of a replay: puts it where its records say, and shows what it did and suffered.</summary>
public interface IReplayPawnDriver
{
    /// <summary>Null until the unit has been put together.</summary>
    BaseInitSystem? Vehicle { get; }

    /// <summary>Poses the unit for this moment.</summary>
    void Tick(double playbackMs);

    /// <summary>Puts the unit where a keyframe has it: wrecks have no poses of their own.</summary>
    void Teleport(ReplayKeyframeVehicle state);

    /// <summary>Puts the unit, which died before this moment, where its wreck is now. False if that has gone.</summary>
    bool PlaceWreck(uint diedMs, double playbackMs);

    void OnFire(ReplayFireEvent shot);
    void ApplyWeaponState(ReplayWeaponState state);

    /// <summary>The weapon that records know by this index.</summary>
    bool TryGetFireSystem(int fireIndex, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out IBaseFireSystem? weapon);
    void OnBulletSpawned(ReplayBulletSpawned launch);

    /// <summary>The unit was hit, or has lost or won hit points in another way. What is left of it is in the record.</summary>
    void OnDamage(ReplayDamageEvent hit)
    {
        if (Vehicle?.basePawn is not { } pawn)
            return;

        if (hit.Damage == 0 && hit.HpAfter != pawn.hp.Get())
        {
            Vehicle.RestoreHitPoints(hit.HpAfter);
            return;
        }

        pawn.OnDamaged.Invoke(new OnDamagedCallback(null, 0, hit.Damage, hit.HitPoint.ToPoint()));
        pawn.hp.Set(hit.HpAfter);
    }

    /// <summary>The unit has hit another one.</summary>
    void OnDealtDamage(ReplayDamageEvent hit);

    void OnBuffState(EBuffTypeId type, bool isActive) { }

    /// <summary>The unit dies as in battle.</summary>
    void Kill(EDeadActionType death);

    /// <summary>The record of the unit ends.</summary>
    void Teardown() { }
}

/// <summary>What only ground vehicles and ships do.</summary>
public interface IReplayGroundPawnDriver
{
    void OnAmmoSwitched(int bulletIndex);
    void OnSuspension(bool isActive);
    void OnTrailer(bool isAttached, int[]? trailerIds);

    /// <summary>Which trailers hang on the vehicle at a keyframe; null for none.</summary>
    void OnTrailerSnapshot(int[]? attachedTrailerIds);
}

/// <summary>What only aircraft do.</summary>
public interface IReplayFlightPawnDriver
{
    /// <param name="keyEvent">A <see cref="FlightSimulation.KeyEvent"/>.</param>
    void OnPlaneKey(int keyEvent);
    void OnFlightState(bool engineRunning, int flapType, bool gearDown);
}

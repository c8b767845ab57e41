using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Drives one unit of a replay: applies its recorded poses, and shows its actions and damage.</summary>
public interface IReplayPawnDriver
{
    /// <summary>The driven unit; null until it has been assembled.</summary>
    BaseInitSystem? Vehicle { get; }

    /// <summary>Poses the unit for this moment.</summary>
    void Tick(double playbackMs);

    /// <summary>Applies the pose of a keyframe. Wrecks have no other recorded poses.</summary>
    void Teleport(ReplayKeyframeVehicle state);

    /// <summary>Places a unit that died before this moment where its wreck is now. False if the wreck has been removed.</summary>
    bool PlaceWreck(uint diedMs, double playbackMs);

    void OnFire(ReplayFireEvent shot);
    void ApplyWeaponState(ReplayWeaponState state);

    /// <summary>Finds the weapon with this index in the records.</summary>
    bool TryGetFireSystem(int fireIndex, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out IBaseFireSystem? weapon);
    void OnBulletSpawned(ReplayBulletSpawned launch);

    /// <summary>Called when the unit was hit, or its hit points changed in another way. The record contains the remaining hit points.</summary>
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

    /// <summary>Called when the unit has caused damage.</summary>
    void OnDealtDamage(ReplayDamageEvent hit);

    void OnBuffState(EBuffTypeId type, bool isActive) { }

    /// <summary>Lets the unit die as it does in a battle.</summary>
    void Kill(EDeadActionType death);

    /// <summary>Called when the replay no longer drives the unit.</summary>
    void Teardown() { }
}

/// <summary>Actions that only ground vehicles and ships have.</summary>
public interface IReplayGroundPawnDriver
{
    void OnAmmoSwitched(int bulletIndex);
    void OnSuspension(bool isActive);
    void OnTrailer(bool isAttached, int[]? trailerIds);

    /// <summary>Called at a keyframe, with the trailers that hang on the vehicle; null for none.</summary>
    void OnTrailerSnapshot(int[]? attachedTrailerIds);
}

/// <summary>Actions that only aircraft have.</summary>
public interface IReplayFlightPawnDriver
{
    /// <param name="keyEvent">A <see cref="FlightSimulation.KeyEvent"/>.</param>
    void OnPlaneKey(int keyEvent);
    void OnFlightState(bool engineRunning, int flapType, bool gearDown);
}

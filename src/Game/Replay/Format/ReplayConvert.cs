/*
 * Translates vectors, rotations and camera modes between replay records and the game. The Fill
 * methods reuse a record if they are given one, which spares an allocation for each value. For
 * camera modes the switch in ToReplay is the one list of pairs: PlayerModes is built from it when
 * the class is first used, and ToPlayer looks up the way back there. A new mode therefore needs an
 * entry in the switch alone.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using Battle = Network.Battle;

namespace Vantrel.Core.Replay;

/// <summary>Converts between the records of a replay and the game's types.</summary>
public static class ReplayConvert
{
    /// <summary>
    /// Modes without a counterpart are left out, since they would share the key Unknown, and
    /// ToDictionary throws on a duplicate. For the same reason no two player modes may map to one
    /// replay mode: the class would then fail to initialize.
    /// </summary>
    private static readonly Dictionary<ReplayCameraMode, EPlayerCameraMode> PlayerModes = Enum.GetValues<EPlayerCameraMode>()
        .Where(static mode => ToReplay(mode) != ReplayCameraMode.ReplayCameraModeUnknown).ToDictionary(ToReplay);

    /// <summary>Writes a value into an existing record, or into a new one if there is none.</summary>
    public static Battle.Vector3 Fill(Battle.Vector3? target, Vector3 value)
    {
        if (target is null)
            return value.ToBattle();
        // Overwrites the record in place, so whoever else holds it sees the new value. It must not
        // be one that still has to keep its old value.
        target.Set(value.X, value.Y, value.Z);
        return target;
    }

    /// <inheritdoc cref="Fill(Battle.Vector3?, Vector3)"/>
    public static Battle.Quaternion Fill(Battle.Quaternion? target, Quaternion value)
    {
        // With null the result is a new record, so callers have to store what is returned rather
        // than rely on the argument.
        if (target is null)
            return value.ToBattle();
        target.Set(value.X, value.Y, value.Z, value.W);
        return target;
    }

    /// <summary>
    /// One bad component is enough: (1, NaN, 3) and (1, 2, infinity) both give false.
    /// </summary>
    public static bool IsFinite(Battle.Vector3 value) => float.IsFinite(value.X) && float.IsFinite(value.Y) && float.IsFinite(value.Z);

    /// <summary>Converts a mode by its name: from <see cref="EPlayerCameraMode.GroundFollow"/> on, the two enums have different numbers.</summary>
    public static ReplayCameraMode ToReplay(EPlayerCameraMode mode) => mode switch
    {
        EPlayerCameraMode.GroundThirdPerson => ReplayCameraMode.ReplayCameraModeGroundThirdPerson,
        EPlayerCameraMode.GroundSight => ReplayCameraMode.ReplayCameraModeGroundSight,
        EPlayerCameraMode.GroundBinocular => ReplayCameraMode.ReplayCameraModeGroundBinocular,
        EPlayerCameraMode.GroundInterior => ReplayCameraMode.ReplayCameraModeGroundInterior,
        EPlayerCameraMode.GroundGodView => ReplayCameraMode.ReplayCameraModeGroundGodView,
        EPlayerCameraMode.GroundTopOrbit => ReplayCameraMode.ReplayCameraModeGroundTopOrbit,
        EPlayerCameraMode.GroundFollowBullet => ReplayCameraMode.ReplayCameraModeGroundFollowBullet,
        EPlayerCameraMode.Death => ReplayCameraMode.ReplayCameraModeGroundDeath,
        EPlayerCameraMode.Intro => ReplayCameraMode.ReplayCameraModeGroundIntro,
        EPlayerCameraMode.GroundFollow => ReplayCameraMode.ReplayCameraModeGroundFollow,
        EPlayerCameraMode.FlightFollow => ReplayCameraMode.ReplayCameraModeFlightFollow,
        EPlayerCameraMode.FlightZoom => ReplayCameraMode.ReplayCameraModeFlightZoom,
        EPlayerCameraMode.ArmyHip => ReplayCameraMode.ReplayCameraModeArmyHip,
        EPlayerCameraMode.ArmyAim => ReplayCameraMode.ReplayCameraModeArmyAim,
        EPlayerCameraMode.ArmySprint => ReplayCameraMode.ReplayCameraModeArmySprint,
        EPlayerCameraMode.ArmyDead => ReplayCameraMode.ReplayCameraModeArmyDead,
        EPlayerCameraMode.Free => ReplayCameraMode.ReplayCameraModeFree,
        _ => ReplayCameraMode.ReplayCameraModeUnknown
    };

    /// <summary>
    /// Modes that the switch does not yield, including numbers outside the enum from a file, give
    /// Unknown instead of an exception. A mode that ToReplay knows comes back as itself.
    /// </summary>
    public static EPlayerCameraMode ToPlayer(ReplayCameraMode mode) => PlayerModes.GetValueOrDefault(mode, EPlayerCameraMode.Unknown);
}

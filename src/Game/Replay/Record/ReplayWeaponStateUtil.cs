/*
 * Moves a weapon's selected ammunition, bullet counts and reload state between the game and a
 * record. The Capture overloads read tank and flight weapons through the same getters and meet in
 * Create; the Apply overloads write the values back.
 */
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Converts the ammunition and reload state of a weapon to and from a record.</summary>
public static class ReplayWeaponStateUtil
{
    public static ReplayWeaponState Capture(int fireId, TankFire fire) => Create(
        fireId, fire.currentBulletId, fire.GetReplayBulletCounts(), fire.GetReplayReloadProgress(), fire.GetReplayReloadState());

    public static ReplayWeaponState Capture(int fireId, FlightFireSystem fire) => Create(
        fireId, fire.currentBulletId, fire.GetReplayBulletCounts(), fire.GetReplayReloadProgress(), fire.GetReplayReloadState());

    /// <summary>
    /// Makes no copy of the array, which is read again when the record is written later.
    /// </summary>
    public static ReplayWeaponState Create(int fireId, int bulletIndex, int[] bulletCounts, float reloadProgress, int reloadState) => new()
    {
        FireId = fireId,
        CurrentBulletIndex = bulletIndex,
        BulletCounts = bulletCounts,
        ReloadProgress = reloadProgress,
        ReloadState = reloadState
    };

    /// <summary>
    /// Ignores FireId, so the caller must already have picked the weapon that the state belongs to.
    /// </summary>
    public static void Apply(ReplayWeaponState state, TankFire fire) =>
        fire.ApplyReplayWeaponState(state.CurrentBulletIndex, state.BulletCounts, state.ReloadProgress, state.ReloadState);

    public static void Apply(ReplayWeaponState state, FlightFireSystem fire) =>
        fire.ApplyReplayWeaponState(state.CurrentBulletIndex, state.BulletCounts, state.ReloadProgress, state.ReloadState);
}

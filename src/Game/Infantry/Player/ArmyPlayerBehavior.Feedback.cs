/*
 * Turns what the soldier's weapons report into camera kicks, crew voices, notices and entries in
 * the battle result. ListenTo is called for each weapon when the behavior adds its listeners, so a
 * weapon that is not in hand is heard too. Camera effects go through View and are dropped while
 * the player lacks the shared camera; the statistics are recorded regardless.
 */
namespace Vantrel.Core.FPS;

// Feedback for the player, and the statistics for the result of the battle.
public sealed partial class ArmyPlayerBehavior
{
    /// <summary>Degrees of the view for each unit of a weapon's kick.</summary>
    private const float TPS_RECOIL_SCALE = 0.1f;

    /// <summary>Parameter of the crew's greeting: the player is a soldier.</summary>
    private const int OnFoot = 3;

    // In milliseconds.
    private const int GreetingDelay = 1000, SupplyNotice = 1000;

    public void SupplyAmmunition(SupplyState supplyState, float duration)
    {
        if (supplyState == SupplyState.Preparing)
            GameDialog.ShowToast(LocalizationManager.Format("SupplyAmmunitionTimer", duration), SupplyNotice);
    }

    private void Greet()
    {
        Crew.Initialize(CameraRigOwner.VehicleInfo!.GetNationType(), commander: null, isForce: false);
        if (IsNewUnit)
            Crew.PlayVoiceDelayed(CrewVoiceManager.CrewVoiceType.StartBattle, OnFoot, GreetingDelay);
    }

    private void ListenTo(ArmyWeapon weapon)
    {
        // Listen takes both halves of a plain C# event, so that the handler can be removed again
        // from a weapon that outlives this behavior.
        Listen(() => weapon.OnCameraForce += HandleCameraForce, () => weapon.OnCameraForce -= HandleCameraForce);
        Listen(() => weapon.OnRecoilImpulse += HandleRecoilImpulse, () => weapon.OnRecoilImpulse -= HandleRecoilImpulse);
        Listen(() => weapon.OnDamagedArmy += OnWeaponDamagedArmy, () => weapon.OnDamagedArmy -= OnWeaponDamagedArmy);
        Listen(weapon.OnDestroyed, RecordKill);
        Listen(weapon.OnDamagedInternalModule, ShowInternalDamage);
    }

    private void HandleCameraForce(SpringForce force) => View?.ApplyRecoilPunch(force.Force.X, force.Force.Y);

    private void HandleRecoilImpulse(RecoilForce shootForce, float aimMultiplier)
    {
        if (View is not { } view || CurrentWeapon.weaponData.fpRecoilData?.fpCameraRecoil is not { } recoil)
            return;

        Vector3 force = shootForce.RotForce;
        // X keeps its direction and varies around its force, while Y may go either way. With a
        // force of 2 and a jitter of 0.2, X lies between 1.6 and 2.4.
        var kick = new Vector2(force.X * (1 + shootForce.JitterForce.xJitter * Rand.Game.Range(-1f, 1f)), force.Y * Rand.Game.Range(-1f, 1f));
        // The first shot of a burst takes entry 0. Past the end the last entry repeats: with 3
        // entries, the fifth shot takes index 2.
        if (recoil.RecoilPattern is { Count: > 0 } pattern)
            kick += recoil.RecoilPatternMultiplier * pattern[Math.Clamp(CurrentWeapon.ContinuouslyUsedTimes - 1, 0, pattern.Count - 1)];

        // Scales the random part and the pattern together: a kick of 4 at an aim multiplier of 0.5
        // becomes 0.2°. The shake below is not scaled.
        kick *= aimMultiplier * TPS_RECOIL_SCALE;
        view.ApplyRecoilPunch(kick.X, kick.Y);
        view.ApplyShootShake(recoil.ShootShake);
    }

    private void OnWeaponDamagedArmy(WeaponDamageCallBackInfo hit)
    {
        // The damage of the fatal shot has already been counted.
        if (hit.damageType != WeaponDamageCallBackInfo.DamageType.Hit)
            return;

        // The cast drops the fraction, so 34.9 is recorded as 34.
        Result.damageList.Add((int)hit.damage);
        Crew.PlayVoiceDelayed(CrewVoiceManager.CrewVoiceType.ArmorPierced, ResultDelay);
    }
}

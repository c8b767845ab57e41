using Brushes = Avalonia.Media.Brushes;
using IBrush = Avalonia.Media.IBrush;

namespace Vantrel.Core;

// The target under the crosshair: its distance, and whether a shell would penetrate.
public sealed partial class TankUICrosshairComponent
{
    /// <summary>A target stays revealed for this time after the player has aimed at it.</summary>
    private const float RevealSeconds = 5;

    /// <summary>Time for which the target's armour colliders stay enabled, in 60ths of a second.</summary>
    private const int ArmourTicks = 800;

    private Vector2 _indicatorPosition;
    private int? _shownRange;

    private void LookAtTarget()
    {
        Transform cameraTransform = MainCamera.Transform;
        bool isHit = RayUtil.isLineCastHitCamp(vehicleInitSystem.OwnerTeam, cameraTransform.Position, cameraTransform.Forward * RayLength, out RayHit hit, out bool isVehicle);
        if (AimOutlineManager.IsValid)
            AimOutlineManager.Instance.UpdateAim(isVehicle ? hit.Collider : null);
        if (GameDataManager.DispersionMode)
            ShowRange(isHit ? (int)Vector3.Distance(VehicleComponents.mainTankFire!.GetFireEffectPoint()!.Position, hit.Point) : null);

        // Targets in smoke are not revealed, nor is their armour tested. For wrecks, penetration does not matter.
        if (isVehicle && VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? target) && target.vehicle is { IsAlive: true } vehicle && !vehicle.IsInSmoke())
        {
            target.ToggleHitBox(enable: true, ArmourTicks);
            vehicle.GetIdentity()?.Show(RevealSeconds);
            if (GameDataManager.DisplayPenetration && VehicleComponents.mainTankFire is { currentBullet: { } shell } gun)
            {
                // Test the plate that the shell will hit. It is often not the one under the crosshair.
                Vector3 direction = GetShotDirection(gun, hit.Distance);
                if (RayUtil.isLineCastHitCamp(vehicleInitSystem.OwnerTeam, cameraTransform.Position, direction * RayLength, out RayHit impact, out _) &&
                    VehicleDetectionComponent.TryGet(impact.Collider, out VehicleDetectionComponent? struck) && struck == target &&
                    Physics.Raycast(cameraTransform.Position, direction, out _, RayLength, 1 << SceneLayers.HitBoxLayer))
                {
                    ShowPenetration(impact, direction, shell);
                    return;
                }
            }
        }

        HidePenetration();
    }

    /// <summary>
    /// From the camera to where a shot will land at this distance. The shell drops below the crosshair, unless the gun is raised for the
    /// range.
    /// </summary>
    private Vector3 GetShotDirection(TankFire gun, float distance)
    {
        Transform eye = MainCamera.Transform;
        if (gun.GetTurretController() is { IsLaidFromAbove: true } || gun.AimsForDrop || eye.Object.Get<GunElevationController>() is not { } range)
            return eye.Forward;

        // The picture in the sight tilts with the vehicle, but the shell drops vertically.
        Vector3 angles = Turn.Angles(eye.Rotation);
        return Vector3.Transform(Vector3.UnitZ, Turn.Euler(angles.X + range.GetDropAngle(distance) - range.FireAngle, angles.Y, 0));
    }

    private void ShowPenetration(RayHit hit, Vector3 direction, BulletData shell)
    {
        const float Unlikely = 0.25f, Likely = 0.75f;

        (int min, int max) = shell.GetPenetrationRange(VehicleComponents.mainTankFire!, hit.Distance);
        PenetrationVerdict verdict = RayUtil.isPenetrate(hit.Point, direction, min, max, shell, shell.GetVelocityAtDistance(hit.Distance), VehicleComponents.mainTankFire);

        // A shell also gets through a track that has nothing behind it, but does not harm the vehicle.
        float chance = verdict.IsHitArmor ? Math.Clamp(verdict.Probability, 0, 1) : 0;

        IBrush color = chance < Unlikely ? HudColors.Bad : chance < Likely ? HudColors.Fair : HudColors.Good;
        view.penetrateProb.Text = StringManager.Instance.GetString((int)MathF.Round(chance * 100));
        view.penetrateProb.Foreground = view.penetrateProbInfo.Foreground = view.crossHairKvrAim.Tint = color;
        view.penetrateProb.SetVisible(true);
        view.penetrateProbInfo.SetVisible(true);
    }

    private void HidePenetration()
    {
        view.penetrateProb.SetVisible(false);
        view.penetrateProbInfo.SetVisible(false);
        view.crossHairKvrAim.Tint = Brushes.White;
    }

    private void OnHandleTankCrewSightSkillEvent(TankCrewSightSkillEvent measured) => ShowRange((int)MathF.Round(measured.FireDistance));

    private void ShowRange(int? metres)
    {
        if (metres == _shownRange)
            return;

        _shownRange = metres;
        view.commonFireState.Text = view.zoomFireState.Text = metres is null ? "" : $"{metres} M";
    }
}

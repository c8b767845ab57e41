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

        // Targets in smoke are neither revealed nor measured, and for wrecks penetration does not matter.
        if (isVehicle && VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? target) && target.vehicle is { IsAlive: true } vehicle && !vehicle.IsInSmoke())
        {
            target.ToggleHitBox(enable: true, ArmourTicks);
            vehicle.GetIdentity()?.Show(RevealSeconds);
            if (GameDataManager.DisplayPenetration && VehicleComponents.mainTankFire?.currentBullet is { } shell &&
                Physics.Raycast(cameraTransform.Position, cameraTransform.Forward, out _, RayLength, 1 << SceneLayers.HitBoxLayer))
            {
                ShowPenetration(hit, shell);
                return;
            }
        }

        HidePenetration();
    }

    private void ShowPenetration(RayHit hit, BulletData shell)
    {
        const float Unlikely = 0.25f, Likely = 0.75f;

        (int min, int max) = shell.GetPenetrationRange(VehicleComponents.mainTankFire!, hit.Distance);
        float chance = Math.Clamp(
            RayUtil.isPenetrate(hit.Point, MainCamera.Transform.Forward, min, max, shell, shell.GetVelocityAtDistance(hit.Distance), VehicleComponents.mainTankFire).Probability, 0, 1);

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

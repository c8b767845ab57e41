using Avalonia.Controls;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>The weapon and the shot that destroyed the player's unit.</summary>
/// <param name="fireOwner">Null if no unit is responsible.</param>
/// <param name="bulletUid">Refers to no shell after a fire.</param>
public readonly record struct DeathReplayKillInfo(IBaseFireSystem? fireOwner, long bulletUid);

/// <summary>Overlay of the killcam, which opens and closes it: the killer, the weapon, the damage, and how to skip.</summary>
public sealed class DeathReplayXmlCtrl : UIGameComponent
{
    private DeathReplayCameraXmlComponent _camera = null!;
    private DeathReplayKillInfoXmlComponent _killInfo = null!;
    private DeathReplayShatterXmlComponent _shatter = null!;
    private DeathReplayDamageXmlComponent _damage = null!;

    public override string GetLoadPath() => "deathreplay_ui.udoc";
    public override int GetUIOrder() => 30;
    public override Type GetViewType() => typeof(DeathReplayPanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        _camera = AddChild<DeathReplayCameraXmlComponent>();
        _killInfo = AddChild<DeathReplayKillInfoXmlComponent>();
        _shatter = AddChild<DeathReplayShatterXmlComponent>();
        _damage = AddChild<DeathReplayDamageXmlComponent>();
    }

    public void SetInfo(DeathCameraController killcam, DeathReplayKillInfo info)
    {
        _camera.SetCamera(killcam);
        _killInfo.SetKillInfo(info.fireOwner, info.bulletUid);
        _shatter.SetKillInfo(info.fireOwner, info.bulletUid);
        _damage.SetDamage(killcam.Victim, killcam.Verdict, killcam.DamagedModules);

        // A fire leaves no coloured traces.
        ((DeathReplayPanel_ViewBinding)ViewResource).Legend.IsVisible = BulletUIDUtil.IsBullet(info.bulletUid);
    }
}

/// <summary>Part of the killcam's overlay.</summary>
public abstract class DeathReplayXmlComponent : UIChildComponent<DeathReplayXmlCtrl, DeathReplayPanel_ViewBinding>;

public sealed class DeathReplayPanel_ViewBinding : UdocUIViewResource
{
    // The killer and the weapon.
    public Control KillerInfo = null!;
    public Icon AvatarImage = null!;
    public Icon FlagImage = null!;
    public TextBlock NickNameLabel = null!;
    public TextBlock AvatarTitleLabel = null!;
    public TextBlock MottoLabel = null!;
    public Icon VehicleThumbnailImage = null!;
    public TextBlock VehicleNameLabel = null!;
    public TextBlock RankLabel = null!;
    public Icon AmmunitionIconImage = null!;
    public TextBlock AmmunitionNameLabel = null!;
    public TextBlock AmmunitionTypeLabel = null!;
    public Control ShatterPreview = null!;
    public ShatterChartElement ShatterPreviewCanvas = null!;

    // The damage.
    public TextBlock VerdictLabel = null!;
    public Panel DamagedModuleList = null!;

    // Legend of the colours.
    public Control Legend = null!;
    public TextBlock LegendTitleLabel = null!;
    public TextBlock TNTExplosionLabel = null!;
    public TextBlock KineticFragmentLabel = null!;
    public TextBlock MetalJetLabel = null!;
    public TextBlock OverpressureLabel = null!;

    public TextBlock ShortKeyToSkipLabel = null!;
    public Button NextButton = null!;
}

using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>
/// Places nameplates over friends, and over enemies whose position the player may see. Plates are opaque near the aim and fade with
/// distance; those of wrecks fade out.
/// </summary>
public sealed class NameplateXmlComponent : UIChildComponent, ILateUpdatable
{
    /// <summary>Height of a plate above the vehicle's position, in metres.</summary>
    private const float WorldHeadOffset = 3.3f;
    private const float WorldFollowSmoothTime = 0.04f;
    private const float WorldFollowSnapDistanceSq = 100;

    /// <summary>Pixels beyond the screen's edge at which a plate may still be partly seen.</summary>
    private const float OffscreenMargin = 200;

    private const float DistanceFadeStart = 100, DistanceFadeEnd = 500, MinDistantOpacity = 0.38f;

    /// <summary>Radii around the screen's centre, as fractions of its height: within the inner one, plates do not fade with distance.</summary>
    private const float CenterFadeInnerFactor = 0.08f, CenterFadeOuterFactor = 0.3f;

    private const float WreckSeconds = 4, DestroyedFadeDuration = 1.2f;

    /// <summary>Area of a tank's crosshair and reload time, relative to the screen's centre, in units of the interface.</summary>
    private static readonly Rect Crosshair = new(-40, -34, 80, 114);

    private readonly WorldUIPool<Identity, NameplateItem> _plates = new();
    private readonly NameplateDeclutterer _crowd = new();
    private Panel _layer = null!;
    private NameplateStyle _style;
    private WorldUIProjector _projector;
    private Vector2 _aim;

    /// <summary>Whether the player aims with a tank's gun, but not through its sight, whose readouts are elsewhere.</summary>
    private static bool HasCrosshair => GameModeManager.Instance.HudContext.Get() == EBattleHudContext.Driving &&
        LocalPlayerController.Instance?.Pawn?.InitSystem is VehicleInitSystem { vehicleComponents.playerCamera.inZoomState: false };

    public override void OnActivate()
    {
        _layer = RootUI.ViewResource.root.GetSelfAndLogicalDescendants().OfType<Panel>().First(static panel => panel.Classes.Contains("gmn-layer"));
        ReadSettings();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ReadSettings);
    }

    /// <summary>Reads the player's settings, and removes all plates, so that they are built again with these settings.</summary>
    private void ReadSettings()
    {
        _plates.Clear();
        _plates.Init(_layer, EWorldUIAnchor.BottomCenter, RootUI.GetTemplate("tpl-nameplate-item")!);
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        bool hasHp = GameDataManager.IsHpRequired;
        _layer.Classes.Set("gmn-hp-off", !hasHp);
        _layer.Classes.Set("gmn-thickness-closed", setting.hpThickness == EHPThicknessOption.closed);
        _layer.Classes.Set("gmn-thickness-thin", setting.hpThickness == EHPThicknessOption.thin);
        _layer.Classes.Set("gmn-thickness-bold", setting.hpThickness == EHPThicknessOption.blod);
        _layer.Classes.Set("gmn-name-off", setting.isShowName != EToggleOption.opened);
        _style = new NameplateStyle(
            HpBar: hasHp && setting.hpThickness != EHPThicknessOption.closed,
            HpText: hasHp && setting.hpThickness == EHPThicknessOption.blod,
            Damage: hasHp);
    }

    public void LateUpdate(float dt)
    {
        if (!WorldUIProjector.TryBegin(_layer, out _projector))
            return;

        _aim = _projector.ToPanel(new Vector2(_projector.ScreenWidth, _projector.ScreenHeight) / 2);
        _plates.BeginFrame();
        bool isAllowed = HudAllowsPlates();
        foreach (Identity identity in Identity.GlobalTeamList)
            UpdateLiving(identity, isAllowed, dt);
        foreach (Identity identity in Identity.GlobalDestroyedList)
            UpdateWreck(identity, isAllowed, dt);
        _plates.EndFrame();
        _crowd.Resolve(_layer, dt, HasCrosshair ? Crosshair.Translate(new Avalonia.Vector(_aim.X, _aim.Y)) : null, _style.HpBar);
    }

    public override void OnDeactivate()
    {
        _plates.Clear();
        base.OnDeactivate();
    }

    /// <summary>Opacity of a plate.</summary>
    /// <param name="distance">From the camera to the vehicle, in metres.</param>
    /// <param name="centreDistance">From the plate to the middle of the screen, in pixels.</param>
    /// <param name="screenHeight">In pixels.</param>
    public static float ComputeOpacity(float distance, float centreDistance, float screenHeight)
    {
        float inner = CenterFadeInnerFactor * screenHeight, outer = CenterFadeOuterFactor * screenHeight;
        float far = Math.Clamp((distance - DistanceFadeStart) / (DistanceFadeEnd - DistanceFadeStart), 0, 1);
        float byDistance = 1 - (1 - MinDistantOpacity) * far;
        float nearAim = inner == outer ? 0 : Math.Clamp((centreDistance - outer) / (inner - outer), 0, 1);
        return byDistance + (1 - byDistance) * nearAim;
    }

    private static bool HudAllowsPlates() =>
        !GameDataManager.isHiddenTag && HudVisibilityPolicy.ShowNameplates(GameModeManager.Instance.HudContext.Get());

    /// <summary>Whether the player may see where the unit is.</summary>
    private static bool IsSpotted(Identity identity)
    {
        if (GameDataManager.showEnemyTag || !identity.IsEnemy)
            return true;

        // A mode with its own vision rules has taken smoke into account already.
        bool isInSmoke = VisionPlugin.Instance is null && identity.baseInitSystem!.IsInSmoke();
        return !isInSmoke && !identity.IsHidden();
    }

    /// <summary>Whether a commander has selected the unit. A name marker then stands where its nameplate would be.</summary>
    private static bool HasCommanderMarker(Identity identity) =>
        GameModeManager.Instance.GetGameMode() is GameMode.CommanderGameMode commander && commander.IsSelected(identity.baseInitSystem!);

    /// <summary>Whether this is the player's unit; in the recorded view of a replay, that of the recorded player.</summary>
    private static bool IsOwn(BaseInitSystem unit) => unit.IsLocalPlayer() || GameModeManager.Instance.ReplayPlaybackControl is { } replay &&
        replay.ReplayCameraType.Get() == EReplayCameraType.RecordedPlayerCamera && replay.FocusVehicle.Get() == unit;

    private static bool QueryRevenge(Identity identity) =>
        identity.baseInitSystem?.OwnerBattlePlayer is { } owner && RevengeManager.Instance.IsRevengeTarget(owner.Uid);

    private static void HidePlate(NameplateItem plate)
    {
        plate.Hide();

        // Without this, a plate that reappears would glide from its old position to the vehicle.
        plate.Follow.Reset();
    }

    private void UpdateLiving(Identity identity, bool isAllowed, float dt)
    {
        if (!identity.IsPlateEligible || identity.isDestroyed || IsOwn(identity.baseInitSystem!))
            return;

        bool isSpotted = isAllowed && IsSpotted(identity) && !HasCommanderMarker(identity);
        if (!_plates.TryTouch(identity, out NameplateItem? plate))
        {
            if (!isSpotted)
                return;
            plate = _plates.Acquire(identity);
        }

        if (!isSpotted || !TryFollow(plate, identity, dt, out Vector2 position, out float opacity))
        {
            HidePlate(plate);
            return;
        }

        if (!plate.Shown)
            plate.RevengeOn = QueryRevenge(identity);
        plate.FadeNames(identity.IsEnemy ? plate.DeclutterOpacity : 1);
        ShowPlate(plate, identity, position, identity.IsEnemy ? opacity : opacity * plate.DeclutterOpacity);

        Vector3 feet = identity.transform!.Position;
        float fromAim = _projector.TryProject(feet + Vector3.UnitY, 0, out Vector2 hull) ? Vector2.Distance(hull, _aim) : float.MaxValue;
        _crowd.Add(plate, position, Vector3.Distance(_projector.CameraPosition, feet), fromAim, identity.IsEnemy);
    }

    /// <summary>Fades out the plate of a destroyed vehicle. Wrecks whose plate was not visible at that moment get none.</summary>
    private void UpdateWreck(Identity identity, bool isAllowed, float dt)
    {
        float left = WreckSeconds - (GameTime.Now - identity.DestroyedTime);
        if (left < 0 || !_plates.TryTouch(identity, out NameplateItem? plate) || !plate.TryBeginDestroyed(identity, GameTime.Now, _style))
            return;

        if (isAllowed && TryFollow(plate, identity, dt, out Vector2 position, out float opacity))
            ShowPlate(plate, identity, position, opacity * Math.Clamp(left / DestroyedFadeDuration, 0, 1));
        else
            HidePlate(plate);
    }

    private bool TryFollow(NameplateItem plate, Identity identity, float dt, out Vector2 position, out float opacity)
    {
        Vector3 feet = identity.transform!.Position;
        Vector3 head = plate.Follow.Step(feet + new Vector3(0, WorldHeadOffset, 0), WorldFollowSmoothTime, WorldFollowSnapDistanceSq, dt);
        opacity = 0;
        if (!_projector.TryProject(head, OffscreenMargin, out position, out Vector2 screen))
            return false;

        var middle = new Vector2(_projector.ScreenWidth / 2, _projector.ScreenHeight / 2);
        opacity = ComputeOpacity(Vector3.Distance(_projector.CameraPosition, feet), Vector2.Distance(screen, middle), _projector.ScreenHeight);
        return true;
    }

    private void ShowPlate(NameplateItem plate, Identity identity, Vector2 position, float opacity)
    {
        plate.Place(position);
        plate.SetOpacity(opacity);
        if (plate.Sync(identity, GameTime.Now, _style))
            _plates.BringToFront(plate);
    }
}

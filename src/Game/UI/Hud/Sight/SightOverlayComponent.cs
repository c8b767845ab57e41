/*
 * Builds the gun sight for the vehicle that the controller supplies and keeps it in step with that
 * vehicle. Activation looks up the controls, resolves the sight data and inserts the drawn sight;
 * the listeners read the source stored there, so they must be added afterwards. Camera mode events
 * switch sight and magnification on and off, while LateUpdate feeds the visible sight with shell,
 * gun angle and position. Gun and shell events open a panel that a timer closes again.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Shows the gun sight, its magnification, and for a moment the shell after a change of gun or shell.</summary>
public sealed class SightOverlayComponent : UIChildComponent<SightOverlayCtrl, SightOverlay_ViewBinding>, ILateUpdatable
{
    /// <summary>Horizontal field of view that counts as 1x, in degrees.</summary>
    private const float DefaultHozFov = 73.5f;
    private const float FieldOfViewEpsilon = 0.1f;
    private const float AmmoMs = 2000;
    private const string AmmoVisibleClass = "visible";

    private ISightOverlaySource _source = null!;
    private UserSightElement _sight = null!;
    private Control _ammo = null!;
    private Icon _ammoIcon = null!;
    private TextBlock _ammoName = null!, _ammoType = null!, _zoom = null!;
    private UiTimer? _hideAmmo;
    /// <summary>
    /// Field of view at the last label update, not of the last frame, so that slow zooming adds up
    /// until it passes the epsilon.
    /// </summary>
    private float _lastFov;

    private Panel SightRoot => view.SightRoot;

    public override void OnActivate()
    {
        _source = ctrl.Source!;
        _ammo = SightRoot.Part<Control>("ammo");
        _ammoIcon = SightRoot.Part<Icon>("ammo-icon");
        _ammoName = SightRoot.Part<TextBlock>("ammo-name");
        _ammoType = SightRoot.Part<TextBlock>("ammo-type");
        _zoom = SightRoot.Part<TextBlock>("zoom");
        SightRoot.Classes.Set("replayed", GameModeManager.Instance.ReplayPlaybackControl is not null);

        UserSightData sightData = SightOf(_source.MainFire!);
        _source.FireCrossEffect?.userSightData = sightData;
        _sight = new UserSightElement();
        _sight.Setup(sightData, _source.OutputCamera!);
        // Index 0 puts the sight behind the other children, so that shell and magnification are
        // drawn over it.
        SightRoot.Children.Insert(0, _sight);
        ShowSight(_source.CameraController!.IsInSight);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => _source.MainFireChanged += OnMainTankFireIndexChanged, () => _source.MainFireChanged -= OnMainTankFireIndexChanged);
        // Held in a local so that both lambdas act on the same camera controller.
        ICameraModeContext camera = _source.CameraController!;
        Listen(() => camera.OnZoomStateChanged += OnZoomStateChanged, () => camera.OnZoomStateChanged -= OnZoomStateChanged);
        foreach (TankFire gun in _source.TankFires)
            Listen(gun.OnToggleBulletID, (_, _) => ShowAmmo());
    }

    public void LateUpdate(float dt)
    {
        if (!_sight.IsVisible || _source.OutputCamera is not { } camera || _source.MainFire?.currentBullet is not { } shell)
            return;

        // The angle changes sign because the sight expects a negative one for a raised gun;
        // without a controller it is 0.
        _sight.SetBallisticParams(shell.velocity, shell.GetGravityDamper(), -(_source.Elevation?.FireAngle ?? 0), shell.GetDrag());
        if (_source.FireCrossEffect is { } cross)
            _sight.SetSightPosition(cross.LastSightScreenPos.AsVector2());
        UpdateZoomLabel(camera);
    }

    public override void OnDeactivate()
    {
        // Also stops the timer, which would otherwise call back after deactivation.
        HideAmmo();
        SightRoot.Children.Remove(_sight);
        base.OnDeactivate();
    }

    /// <summary>The sight to show: the player's choice for this vehicle, else the gun's own, else the game's default.</summary>
    private static UserSightData SightOf(TankFire gun) =>
        UserSightDataManager.Instance.ResolveEffectiveSight(gun.baseInitSystem?.ChoiceKey ?? "", gun.tankFireParam!.customSightData);

    private void OnZoomStateChanged(CameraState state) => ShowSight(state.IsInSight);

    private void ShowSight(bool isInSight)
    {
        _sight.IsVisible = _zoom.IsVisible = isInSight;
        if (!isInSight)
            HideAmmo();
    }

    private void UpdateZoomLabel(Camera camera)
    {
        if (MathF.Abs(camera.FieldOfView - _lastFov) < FieldOfViewEpsilon)
            return;

        _lastFov = camera.FieldOfView;
        float aspect = (float)camera.PixelSize.X / camera.PixelSize.Y;
        // Converts the vertical field of view to a horizontal one: 20 degrees at 16:9 give about
        // 34.8, and 73.5 / 34.8 is shown as 2.1x.
        float across = 2 * MathF.Atan(MathF.Tan(_lastFov * Turn.ToRadians / 2) * aspect) * Turn.ToDegrees;
        _zoom.Text = $"{DefaultHozFov / across:F1}x";
    }

    private void OnMainTankFireIndexChanged(int before, int now) => ShowAmmo();

    private void ShowAmmo()
    {
        if (!_sight.IsVisible || _source.MainFire?.currentBullet is not { } shell)
            return;

        _ammoName.Text = shell.GetBulletName();
        _ammoType.Text = shell.GetWarheadLocalizedName();
        _ammoIcon.Sprite = UiSprite.Of(shell.GetBulletIcon());
        _ammo.Classes.Set(AmmoVisibleClass, true);
        // Without this, a shell change 1500 ms after another would be hidden by the older timer
        // after only 500 ms.
        _hideAmmo?.Pause();
        _hideAmmo = _ammo.After(AmmoMs, HideAmmo);
    }

    private void HideAmmo()
    {
        _hideAmmo?.Pause();
        _ammo.Classes.Set(AmmoVisibleClass, false);
    }
}

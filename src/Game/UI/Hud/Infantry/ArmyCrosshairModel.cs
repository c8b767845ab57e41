/*
 * Chooses and moves the crosshair from the state in the soldier's ArmyPlayerData. The constructor
 * binds listeners, and a change of weapon, or a start or stop of running, aiming or reloading,
 * makes RefreshCrosshair choose anew between nothing, the image and the four lines. While lines
 * are shown, _moving holds their data, OnUpdated moves Distance towards the weapon's spread, and
 * ApplyUsePunch changes it on shots. PlaceLines then turns Distance into offsets. The owner must
 * call OnDestroyed to remove the listeners.
 */
using Avalonia.Media;
using Vantrel.Core.FPS;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>
/// Crosshair of the current weapon: an image, or lines that spread with movement and shots. Hidden while the soldier runs or reloads
/// and, with some weapons, while he aims.
/// </summary>
public sealed class ArmyCrosshairModel
{
    /// <summary>Units of the interface for each unit of a weapon's spread.</summary>
    private const float CROSSHAIR_UNIT_SCALE = 42;

    /// <summary>In units of the interface. Lines further from their target position jump there.</summary>
    private const float SnapDistance = 100;

    /// <summary>Rate at which shots spread the lines, per second.</summary>
    private const float PunchRate = 20;

    private readonly ArmyPlayerData _player;
    private readonly Icon _staticImg;

    /// <summary>Up, down, left, right.</summary>
    private readonly Icon[] _lines;
    private readonly PlayerInputBinder _binder = new();

    /// <summary>Null unless the lines are shown.</summary>
    private FPWeaponCrosshairData? _moving;

    public ArmyCrosshairModel(ArmyPlayerData player, Icon staticImg, Icon upImg, Icon downImg, Icon leftImg, Icon rightImg)
    {
        (_player, _staticImg, _lines) = (player, staticImg, [upImg, downImg, leftImg, rightImg]);
        // Must come before the first RefreshCrosshair, because PlaceLines casts each line's
        // transform to TranslateTransform.
        foreach (Icon line in _lines)
            line.RenderTransform = new TranslateTransform();

        _binder.BindValueChanged(player.CurrentWeapon, (_, _) => RefreshCrosshair());
        // The method group stands in both lambdas, so the listener that is removed equals the one
        // that was added.
        _binder.Bind(() => player.UseContinuously.AddListener(ApplyUsePunch), () => player.UseContinuously.RemoveListener(ApplyUsePunch));
        foreach (ArmyActivity activity in new[] { player.Run, player.Aim, player.Reload })
        {
            _binder.Bind(() => activity.AddStartListener(RefreshCrosshair), () => activity.RemoveStartListener(RefreshCrosshair));
            _binder.Bind(() => activity.AddStopListener(RefreshCrosshair), () => activity.RemoveStopListener(RefreshCrosshair));
        }

        // Shows the state that the player is already in, as the listeners react to later changes.
        RefreshCrosshair();
    }

    /// <summary>Distance of the lines from the centre, in units of the interface.</summary>
    public float Distance { get; private set; }

    private bool IsAiming => _player.Aim.Active;

    /// <summary>
    /// Moves Distance towards scale × stance factor × aim factor. With a factor of 2 from the hip
    /// the target is 84; from 0, with a MoveSpeed of 5 and a dt of 0.02, the step is 42 × 0.02 × 5
    /// = 4.2, so Distance becomes 4.2. With a factor of 3 the target is 126, further than
    /// SnapDistance, and Distance jumps there at once.
    /// </summary>
    public void OnUpdated(float dt)
    {
        if (_moving is null)
            return;

        // There is a weapon here, since RefreshCrosshair sets _moving only after finding one and
        // runs again when the weapon changes.
        WeaponMainPropertyData weapon = _player.CurrentWeapon.Get()!.mainPropertyData!;
        // The first active stance wins: a soldier who crouches and walks gets the crouch factor.
        float factor = _player.Crouch.Active ? weapon.CrouchSpreadFactor
            : _player.Walk.Active ? weapon.WalkSpreadFactor
            : _player.Jump.Active ? weapon.JumpSpreadFactor
            : weapon.IdleSpreadFactor;
        float remaining = CROSSHAIR_UNIT_SCALE * factor * (IsAiming ? weapon.AimSpreadFactor : 1) - Distance;
        float step = CROSSHAIR_UNIT_SCALE * dt * (IsAiming ? _moving.AimMoveSpeed : _moving.MoveSpeed);
        // The clamp keeps the last step from overshooting: with 1 remaining and a step of 4.2,
        // Distance moves by 1.
        Distance += MathF.Abs(remaining) > SnapDistance ? remaining : Math.Clamp(remaining, -step, step);
        PlaceLines();
    }

    public void OnDestroyed() => _binder.UnbindAll();

    private static void Show(Icon image, bool isShown, Texture? sprite, Color color)
    {
        image.IsVisible = isShown;
        image.Sprite = UiSprite.Of(sprite);
        image.Tint = HudColors.Brush(color);
    }

    /// <summary>
    /// Starts by hiding everything and clearing _moving, so each early return leaves a consistent
    /// state: OnUpdated and ApplyUsePunch then do nothing.
    /// </summary>
    private void RefreshCrosshair()
    {
        _moving = null;
        _staticImg.IsVisible = false;
        Array.ForEach(_lines, static line => line.IsVisible = false);
        if (_player.Reload.Active || _player.Run.Active || _player.CurrentWeapon.Get()?.fpCrossHairData is not { } data || IsAiming && !data.ShowWhenAiming)
            return;

        Color color = IsAiming ? data.AimNormalColor : data.NormalColor;
        // Hip and aim have separate settings, and a weapon can use the image for one and lines for
        // the other.
        if (IsAiming ? data.isAimStatic : data.isHipStatic)
        {
            StaticCrosshairSettings picture = (IsAiming ? data.AimStaticCrosshair : data.StaticCrosshair) ?? new StaticCrosshairSettings();
            Show(_staticImg, isShown: true, picture.overrideSprite, color);
            (_staticImg.Width, _staticImg.Height) = (picture.size.X, picture.size.Y);
            return;
        }

        DynamicCrosshairSettings? lines = IsAiming ? data.AimDynamicCrosshair : data.DynamicCrosshair;
        // Without settings for the lines, all four are shown, with no sprite of their own.
        Show(_lines[0], lines?.isShowUp ?? true, lines?.overrideUpSprite, color);
        Show(_lines[1], lines?.isShowDown ?? true, lines?.overrideDownSprite, color);
        Show(_lines[2], lines?.isShowLeft ?? true, lines?.overrideLeftSprite, color);
        Show(_lines[3], lines?.isShowRight ?? true, lines?.overrideRightSprite, color);
        (_moving, Distance) = (data, 0);
        // Distance has just been set to 0, so the lines open from the centre. Placing them now
        // avoids a frame at their old offsets.
        PlaceLines();
    }

    /// <summary>
    /// Goes part of the way from Distance to Distance × punch size, depending on the frame time. At
    /// 40, with a size of 1.5 and a delta of 0.02, the share is 0.4 and the result 48. At 0 it
    /// stays 0. The lines themselves move with the next OnUpdated.
    /// </summary>
    private void ApplyUsePunch()
    {
        if (_moving is not null)
            Distance = float.Lerp(Distance, Distance * (IsAiming ? _moving.AimPunchSize : _moving.PunchSize), Math.Clamp(GameTime.Delta * PunchRate, 0, 1));
    }

    /// <summary>
    /// Y grows downwards in Avalonia, so the upper line gets the negative offset.
    /// </summary>
    private void PlaceLines()
    {
        (Place(0).Y, Place(1).Y, Place(2).X, Place(3).X) = (-Distance, Distance, -Distance, Distance);

        TranslateTransform Place(int line) => (TranslateTransform)_lines[line].RenderTransform!;
    }
}

/*
 * Builds a button from a pool for the guns whose parameters ask for one, and builds them all again
 * when the guns change. Update reads the presses and fires the gun of the button, while
 * QuarterTick refreshes the ring, the shell count and the shell name. Both walk the list that
 * CreateFireButtons fills, so the pool must exist before that method runs.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A button for each gun that has a trigger of its own: what it has loaded, how much is left, and when it is ready.</summary>
public sealed class TankUIFireButtonGroupUIComponent : TankUIComponent, IUpdatable, IQuarterTickable
{
    /// <summary>
    /// Pairs a gun with its button, in the order of tankfireList. Emptied together with the pool,
    /// so that no entry keeps a button that has gone back.
    /// </summary>
    private readonly List<FireGroupUIData> _buttons = [];
    private UIPoolComponent _fireButtonPool = null!;

    public override void OnActivate()
    {
        base.OnActivate();
        _fireButtonPool = new UIPoolComponent(view.fireBtnTemplate);
        view.fireBtnGroup.Spacing = CommonDataManager.Instance.GetControlSetting().separateFireButtonSpacing;
        CreateFireButtons();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnGunsChanged(CreateFireButtons);
    }

    public void Update(float dt)
    {
        foreach (FireGroupUIData button in _buttons)
        {
            // Read in Update and not in QuarterTick, so that a shot does not wait for the slower
            // refresh.
            if (button.fireTrigger.ReadPress())
                controller?.TryFireInGroup(button.Gun);
        }
    }

    public void QuarterTick(float interval)
    {
        foreach (FireGroupUIData button in _buttons)
            button.Refresh();
    }

    private void CreateFireButtons()
    {
        _buttons.Clear();
        _fireButtonPool.Clear();
        foreach (TankFire gun in VehicleComponents.tankfireList)
        {
            // Guns without parameters, or without a separate trigger, get no button here.
            if (gun.tankFireParam is not { isEnableSeparateFireButton: true } data)
                continue;

            var trigger = (PressUIController)_fireButtonPool.Get();
            KeyHint.Show(trigger.Part<TextBlock>("ShortKey"), VehiclePlayerBehavior.KeyOf(data), null);
            trigger.Part<Icon>("Face").Data = view.icons.GetSpriteRes(data.separateFireType switch
            {
                ESeparateFireType.Rocket => "RocketButton",
                ESeparateFireType.Bomb => "BombButton",
                ESeparateFireType.Smoke => "SmokeButton",
                _ => "FireButton"
            });
            _buttons.Add(new FireGroupUIData(gun, trigger));
            // Fills the new button at once; otherwise it would show the content of the template or
            // of an earlier use until the next QuarterTick.
            _buttons[^1].Refresh();
        }
    }

    private sealed record FireGroupUIData(TankFire Gun, PressUIController fireTrigger)
    {
        private readonly Ring reloadFillImg = fireTrigger.Part<Ring>("ReloadFill");
        private readonly TextBlock ammoTypeText = fireTrigger.Part<TextBlock>("AmmoType");
        private readonly TextBlock ammoCountText = fireTrigger.Part<TextBlock>("AmmoCount");
        /// <summary>
        /// The shell whose name is on the button. Null at first, so the first loaded shell writes
        /// its name; later the name is looked up again just when the shell differs.
        /// </summary>
        private BulletData? _shownShell;

        public void Refresh()
        {
            // A loaded gun shows a full ring whatever its progress value says.
            reloadFillImg.Amount = Gun.IsReloaded() ? 1 : Gun.GetReloadProgress();
            // Without a current shell the ring is still updated, but the count and name stay as
            // they were.
            if (Gun.currentBullet is not { } shell)
                return;

            ammoCountText.Text = StringManager.Instance.GetString(Gun.bulletCountList[Gun.currentBulletId]);
            if (shell != _shownShell)
                ammoTypeText.Text = (_shownShell = shell).GetWarheadLocalizedName();
        }
    }
}

/*
 * Offers a button that toggles the camera between the vehicle and the last shot. The button starts
 * hidden, and QuarterTick shows it while there is a controller and its last bullet can be
 * followed, so it may appear or vanish slightly late.
 */
namespace Vantrel.Core;

/// <summary>Button that lets the camera follow the player's last shot. Visible while that is possible.</summary>
public sealed class TankUIFollowBulletUIComponent : TankUIComponent, IQuarterTickable
{
    public override void OnActivate()
    {
        base.OnActivate();
        view.followBullet.IsVisible = false;
        // Bound as a callback, so that the text can be worked out again from the current key
        // binding.
        KeyPrompts.Bind(view.followBulletShortKey, () => view.followBulletShortKey.Text = KeyHint.Of(InputActionManager.Instance.gameControl.Ground.FollowBullet));
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnClick(view.followBullet, () => controller?.ToggleFollowBullet());
    }

    public void QuarterTick(float interval) =>
        view.followBullet.IsVisible = controller is { } player && VehiclePlayerBehavior.CanFollowBullet(player.PlayerLastBulletUid);
}

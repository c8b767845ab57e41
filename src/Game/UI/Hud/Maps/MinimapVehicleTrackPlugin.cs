using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// Vehicle icons, each rotated to its heading: an arrow with a view range circle for the player, drops for friends, and kites for enemies
/// that are not hidden.
/// </summary>
public sealed class MinimapVehicleTrackPlugin : MinimapPlugin
{
    /// <summary>Degrees. Smaller turns are not worth painting the map again.</summary>
    private const float MinTurnDegrees = 3;

    private readonly Dictionary<BaseInitSystem, UnitIcon> _icons = [];
    private Control? _viewRange;

    public override void Tick(float deltaTime)
    {
        foreach (Identity identity in Identity.GlobalTeamList)
            Show(identity);

        foreach ((BaseInitSystem vehicle, (Control icon, _, _)) in _icons)
        {
            if (!vehicle.IsAlive)
            {
                Host.Overlay.Children.Remove(icon);
                _icons.Remove(vehicle);
            }
        }
    }

    public override void Stop()
    {
        foreach ((Control icon, _, _) in _icons.Values)
            Host.Overlay.Children.Remove(icon);
        _icons.Clear();
    }

    private void Show(Identity identity)
    {
        BaseInitSystem vehicle = identity.baseInitSystem!;
        if (!vehicle.IsAlive)
            return;

        bool isOwn = vehicle.IsLocalPlayer();
        if (!_icons.TryGetValue(vehicle, out UnitIcon mark) || mark.IsOwn != isOwn)
        {
            // The vehicle has no icon yet, or the player has switched to a friend's vehicle or back, and the icon must be replaced.
            Host.Overlay.Children.Remove(mark.Icon);
            _icons[vehicle] = mark = CreateVehicleIcon(isOwn, identity.IsEnemy);
        }

        mark.Icon.IsVisible = isOwn || !identity.IsEnemy || !identity.IsHidden();
        if (!mark.Icon.IsVisible)
            return;

        Host.PlaceUnit(mark.Icon, vehicle);
        Vector3 forward = vehicle.GetBotPoint()?.Forward ?? Vector3.UnitZ;
        float heading = MathF.Atan2(forward.X, forward.Z) * Turn.ToDegrees;
        if (Math.Abs(Math.IEEERemainder(heading - mark.Heading.Angle, 360)) > MinTurnDegrees)
            mark.Heading.Angle = heading;
        if (isOwn)
            UpdateViewRange(vehicle);
    }

    private UnitIcon CreateVehicleIcon(bool isOwn, bool isEnemy)
    {
        var mark = new UnitIcon(Host.GetTemplate(isOwn ? "tpl-player-item" : isEnemy ? "tpl-enemy-item" : "tpl-friend-item")!.CloneInto(Host.Overlay), new RotateTransform(), isOwn);
        if (!isOwn)
        {
            mark.Icon.Part<Control>("arrow").RenderTransform = mark.Heading;
            return mark;
        }

        Icon arrow = mark.Icon.Part<Icon>("arrow");
        arrow.Sprite = UiSprite.Of(GameRoot.GlobalCoreConfig.builtInIconConfig?.playerIcon);
        arrow.RenderTransform = mark.Heading;
        _viewRange = UDocUIUtil.FindElement<Control>(mark.Icon, "view-range");
        return mark;
    }

    private void UpdateViewRange(BaseInitSystem vehicle)
    {
        double reach = LockUtil.RangeOfSight(vehicle) / Host.WorldBounds.Width * Host.Overlay.Bounds.Width * 2;
        if (double.IsFinite(reach))
            _viewRange!.Width = _viewRange.Height = reach;
    }

    private readonly record struct UnitIcon(Control Icon, RotateTransform Heading, bool IsOwn);
}

using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>The vehicles: the player's as an arrow with the circle of its view, friends as discs, and enemies as diamonds while they are spotted.</summary>
public sealed class MinimapVehicleTrackPlugin : MinimapPlugin
{
    private readonly Dictionary<BaseInitSystem, Control> _icons = [];
    private readonly RotateTransform _heading = new();
    private Control? _viewRange;

    public override void Tick(float deltaTime)
    {
        foreach (Identity identity in Identity.GlobalTeamList)
            Show(identity);

        foreach ((BaseInitSystem vehicle, Control icon) in _icons)
        {
            if (!vehicle.IsAlive() || !vehicle.IsAlive)
            {
                Host.Overlay.Children.Remove(icon);
                _icons.Remove(vehicle);
            }
        }
    }

    public override void Stop()
    {
        foreach (Control icon in _icons.Values)
            Host.Overlay.Children.Remove(icon);
        _icons.Clear();
    }

    private void Show(Identity identity)
    {
        BaseInitSystem vehicle = identity.baseInitSystem!;
        if (!vehicle.IsAlive)
            return;

        bool isOwn = vehicle.IsLocalPlayer();
        if (!_icons.TryGetValue(vehicle, out Control? icon))
        {
            icon = Host.GetTemplate(isOwn ? "tpl-player-item" : identity.IsEnemy ? "tpl-enemy-item" : "tpl-friend-item")!.CloneInto(Host.Overlay);
            _icons.Add(vehicle, icon);
            if (isOwn)
            {
                UDocUIUtil.FindElement<Control>(icon, "arrow")!.RenderTransform = _heading;
                _viewRange = UDocUIUtil.FindElement<Control>(icon, "view-range");
            }
        }

        icon.IsVisible = isOwn || !identity.IsEnemy || !identity.IsHidden();
        if (!icon.IsVisible)
            return;

        Host.Place(icon, vehicle.GetPosition());
        if (isOwn)
            ShowOwn(vehicle);
    }

    private void ShowOwn(BaseInitSystem vehicle)
    {
        Vector3 forward = vehicle.GetBotPoint()?.Forward ?? Vector3.UnitZ;
        _heading.Angle = MathF.Round(MathF.Atan2(forward.X, forward.Z) * Turn.ToDegrees);
        double reach = vehicle.GetViewDistance() / Host.WorldBounds.Width * Host.Overlay.Bounds.Width * 2;
        if (double.IsFinite(reach))
            _viewRange!.Width = _viewRange.Height = reach;
    }
}

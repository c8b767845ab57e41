using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Transform = Vantrel.Engine.Transform;

namespace Vantrel.Core;

/// <summary>
/// Minimap for canvas screens; only the gallery has one. Shows the tile that the player is on, its icons, arrows for vehicle and camera, and
/// the crew's view range. Needs the elements "mm-image" and "mm-overlay" like the other maps, and inside the overlay "mm-player",
/// "mm-camera" and "mm-view-range".
/// </summary>
public sealed class MiniMapManager : Panel
{
    private RectF _bounds;
    private Control? _playerIcon, _cameraDirectionIcon, _viewRangeIcon;

    /// <summary>Index of the map tile that is shown; -1 until one is shown.</summary>
    public int currentMiniMapIndex { get; private set; } = -1;

    /// <summary>Length of one metre on the map, in units of the interface.</summary>
    public double mapScale => _bounds.Width > 0 ? Bounds.Width / _bounds.Width : 0;

    /// <summary>Call this once the map is loaded. Without minimap data, the minimap stays hidden.</summary>
    public void TryInitialize()
    {
        QuarterTickManager.Instance.OnRealTickEvent.RemoveListener(OnQuarterTick);
        currentMiniMapIndex = -1;
        IsVisible = MapDataManager.Instance.currentMap?.miniMapData is not null;
        if (!IsVisible)
            return;

        _playerIcon = MinimapUtil.Find<Control>(this, "mm-player");
        _cameraDirectionIcon = MinimapUtil.Find<Control>(this, "mm-camera");
        _viewRangeIcon = MinimapUtil.Find<Control>(this, "mm-view-range");
        QuarterTickManager.Instance.OnRealTickEvent.AddListener(OnQuarterTick);
        OnQuarterTick(0);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (currentMiniMapIndex >= 0 && QuarterTickManager.IsValid)
            QuarterTickManager.Instance.OnRealTickEvent.RemoveListener(OnQuarterTick);
    }

    protected override void OnSizeChanged(SizeChangedEventArgs e)
    {
        base.OnSizeChanged(e);
        if (currentMiniMapIndex >= 0)
            OnQuarterTick(0);
    }

    private void OnQuarterTick(float interval)
    {
        BaseInitSystem? vehicle = MinimapUtil.PlayerUnit;
        Transform? camera = CamManager.Instance.GetGameCamera()?.Transform, target = vehicle?.Body ?? camera;
        int index = MinimapUtil.GetBatchIndex(target?.Position ?? default);
        if (index != currentMiniMapIndex)
        {
            (currentMiniMapIndex, _bounds) = (index, MinimapUtil.ComputeWorldBounds(index));
            MinimapUtil.LoadImage(this, index);
            MinimapUtil.PopulateSceneIcons(this, _bounds);
        }

        Place(_cameraDirectionIcon, camera);
        Place(_playerIcon, target);
        Place(_viewRangeIcon, target);
        if (vehicle is VehicleInitSystem && _viewRangeIcon is { } circle)
            circle.Width = circle.Height = 2 * mapScale * vehicle.GetViewDistance();
    }

    private void Place(Control? mark, Transform? pose)
    {
        if (mark is null || pose is null)
            return;

        MinimapUtil.Place(mark, _bounds, pose.Position);
        var turn = (RotateTransform)(mark.RenderTransform ??= new RotateTransform());
        turn.Angle = MathF.Round(MathF.Atan2(pose.Forward.X, pose.Forward.Z) * Turn.ToDegrees);
    }
}

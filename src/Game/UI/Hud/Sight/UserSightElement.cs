using Avalonia.Controls;
using Avalonia.Media;
using Camera = Vantrel.Engine.Camera;

namespace Vantrel.Core;

/// <summary>Gun sight over the whole view.</summary>
public sealed class UserSightElement : Panel
{
    private readonly UserSightStaticLayer _staticLayer = new();
    private readonly UserSightBallisticLayer _ballisticLayer = new();
    private readonly UserSightLabelLayer _labelLayer = new();
    private readonly UserSightContentLayer _contentLayer = new();
    private readonly TranslateTransform _shift = new();

    public UserSightElement()
    {
        IsHitTestVisible = false;
        RenderTransform = _shift;
        Children.AddRange([_staticLayer, _ballisticLayer, _labelLayer, _contentLayer]);
    }

    public void Setup(UserSightData data, Camera camera)
    {
        _staticLayer.Setup(data);
        _ballisticLayer.Setup(data, camera);
        _labelLayer.Setup(data, _ballisticLayer);
        _contentLayer.Setup(data);
    }

    /// <summary>Moves the sight's centre, in pixels from the lower left. Causes no repaint.</summary>
    public void SetSightPosition(Vector2 screen)
    {
        if (UiHost.Of(this) is not { } ui)
            return;

        Avalonia.Point position = ui.ToPanel(screen);
        _shift.X = position.X - Bounds.Width / 2;
        _shift.Y = position.Y - Bounds.Height / 2;
    }

    /// <param name="velocity">Muzzle velocity of the shell.</param>
    /// <param name="gravity">Gravity on the shell.</param>
    /// <param name="fireAngle">How far the line of sight lies above the barrel, in degrees; negative if the gun is raised.</param>
    /// <param name="drag">Drag of the shell.</param>
    public void SetBallisticParams(float velocity, float gravity, float fireAngle, float drag)
    {
        if (_ballisticLayer.SetParams(velocity, gravity, fireAngle, drag))
            _labelLayer.InvalidateVisual();
    }
}

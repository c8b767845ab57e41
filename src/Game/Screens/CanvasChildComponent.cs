namespace Vantrel.Core;

/// <summary>A part of a canvas screen: the ammunition cards, the crosshair.</summary>
public abstract class CanvasChildComponent : GameComponent, INotPooled, IUnscaledTick
{
    /// <summary>The screen that this part belongs to.</summary>
    public CanvasGameComponent RootUI { get; private set; } = null!;

    public override int UpdateOrder => ComponentOrder.UI;

    public override void PreActivate() => RootUI = this.FindScreen<CanvasGameComponent>()!;
}

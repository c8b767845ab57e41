namespace Vantrel.Core;

/// <summary>Ripple that marks touches of the screen. Game modes forbid it by default.</summary>
public sealed class GameMainTouchRippleUIComponent : GameMainUIComponent
{
    private const float Speed = 1.4f, ShapeSize = 2, TotalTime = 0.5f;

    private InputDevices _devices = null!;

    public override void AddListeners()
    {
        _devices = SceneHost.Current.Service<InputDevices>();
        Listen(() => _devices.Arrived += LookForTouch, () => _devices.Arrived -= LookForTouch);
    }

    /// <summary>Reads raw input events: touches handled by the UI raise no input action, but need a ripple, too.</summary>
    private void LookForTouch()
    {
        foreach (InputEvent touch in _devices.Events)
        {
            if (touch.Kind != InputEventKind.TouchDown || view.touchRipple.IsRippling || GameModeManager.Instance.GetGameMode()?.CanClickRipple() == false)
                continue;

            CanvasMark.Place(view.touchRipple, touch.Position);
            view.touchRipple.AsyncRippleAnimation(Speed, ShapeSize, TotalTime);
        }
    }
}

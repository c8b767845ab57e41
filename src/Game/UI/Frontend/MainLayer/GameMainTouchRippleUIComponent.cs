namespace Vantrel.Core;

/// <summary>Answers a touch with a ripple, except in modes in which the fingers are busy.</summary>
public sealed class GameMainTouchRippleUIComponent : GameMainUIComponent
{
    private const float Speed = 1.4f, ShapeSize = 2, TotalTime = 0.5f;

    private InputDevices _devices = null!;

    public override void AddListeners()
    {
        _devices = SceneHost.Current.Service<InputDevices>();
        Listen(() => _devices.Arrived += LookForTouch, () => _devices.Arrived -= LookForTouch);
    }

    /// <summary>An input action would not hear of the touches that screens take, and those are the ones to answer.</summary>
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

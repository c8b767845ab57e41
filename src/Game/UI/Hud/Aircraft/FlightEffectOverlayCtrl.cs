using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Warns the pilot of an aeroplane that it is about to stall.</summary>
public sealed class FlightEffectOverlayCtrl : UIGameComponent
{
    /// <summary>The flight to watch. Set this before the screen opens.</summary>
    public static FlightSimulation? flightSimulation { get; set; }

    public override string GetLoadPath() => "flighteffect_ui.udoc";
    public override int GetUIOrder() => 11;
    public override Type GetViewType() => typeof(FlightEffect_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate() => AddChild<FlightEffectComponent>();
}

public sealed class FlightEffect_ViewBinding : UdocUIViewResource
{
    public TextBlock StallWarningLabel = null!;
}

/// <summary>Blinks while the aircraft is near the stall, and for a while after.</summary>
public sealed class FlightEffectComponent : UIChildComponent<FlightEffectOverlayCtrl, FlightEffect_ViewBinding>, IUpdatable
{
    private const float StallHoldDuration = 2, BlinkInterval = 0.4f;

    private float _stallHoldTimer, _blinkingFor;

    public void Update(float dt)
    {
        bool isNearStall = FlightEffectOverlayCtrl.flightSimulation?.isNearStall.Get() == true;
        _stallHoldTimer = isNearStall ? StallHoldDuration : MathF.Max(_stallHoldTimer - dt, 0);
        bool isLit = _stallHoldTimer > 0 && _blinkingFor / BlinkInterval % 2 < 1;
        _blinkingFor = _stallHoldTimer > 0 ? _blinkingFor + dt : 0;
        view.StallWarningLabel.Opacity = isLit ? 1 : 0;
    }
}

using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Card for a vehicle, which lists reuse for other vehicles.</summary>
internal sealed class VehicleCard
{
    /// <summary>
    /// Vehicle of the last click on any card; empty after a double click. Needed because scrolling can put another vehicle under the
    /// pointer between two clicks.
    /// </summary>
    private static string _lastClicked = "";

    private readonly Icon _flag;
    private readonly Control _pinBadge;
    private readonly TextBlock _name, _rank;

    /// <param name="template">Template of the card.</param>
    /// <param name="onClicked">Called with the card's vehicle.</param>
    /// <param name="onDoubleClicked">Called for the second click of a double click, instead of the other callback.</param>
    public VehicleCard(TemplateSlot template, Action<VehicleInfo> onClicked, Action<VehicleInfo>? onDoubleClicked = null)
    {
        Root = template.Clone();
        Thumbnail = Root.Part<Icon>("thumb");
        _flag = Root.Part<Icon>("flag");
        _pinBadge = Root.Part<Control>("pin-badge");
        _name = Root.Part<TextBlock>("name");
        _rank = Root.Part<TextBlock>("rank");

        // Uses the click count of the press event: on a slow machine, the second click may be processed a second later.
        int clicks = 0;
        Root.AddHandler(InputElement.PointerPressedEvent, (_, e) => clicks = e.ClickCount, RoutingStrategies.Tunnel);
        UDocUIUtil.OnClick(Root, () =>
        {
            string clicked = Vehicle!.GetLoadGUID();
            bool isSecond = clicks > 1 && clicked == _lastClicked;
            _lastClicked = isSecond ? "" : clicked;
            (isSecond && onDoubleClicked is not null ? onDoubleClicked : onClicked)(Vehicle);
        });
    }

    public Control Root { get; }

    /// <summary>Element for the vehicle's image, which the card does not load itself.</summary>
    public Icon Thumbnail { get; }
    public VehicleInfo? Vehicle { get; private set; }

    public void Show(VehicleInfo vehicle)
    {
        Vehicle = vehicle;
        VehicleCardHelper.ShowFlag(_flag, vehicle);
        _pinBadge.IsVisible = CommonDataManager.Instance.IsPinned(vehicle);
        (_rank.Text, _name.Text) = (vehicle.GetDisplayRank(), VehicleInfoManager.Instance.GetListName(vehicle));
        Color tint = vehicle.GetColor();
        _name.Foreground = new ImmutableSolidColorBrush(Avalonia.Media.Color.FromRgb(ToByte(tint.R), ToByte(tint.G), ToByte(tint.B)));
        VehicleCardHelper.BindModeBadge(Root, vehicle);
    }

    private static byte ToByte(float fraction) => (byte)MathF.Round(Math.Clamp(fraction, 0, 1) * byte.MaxValue);
}

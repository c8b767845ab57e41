using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>A card that shows one vehicle after the other. Its parts are looked up only once.</summary>
internal sealed class VehicleCard
{
    /// <summary>The vehicle of the last click on any card; empty after a double click. The wheel can bring another one under the pointer.</summary>
    private static string _lastClicked = "";

    private readonly Icon _flag;
    private readonly Control _pinBadge;
    private readonly TextBlock _name, _rank;

    /// <param name="template">Its markup.</param>
    /// <param name="onClicked">Gets the vehicle that the card shows.</param>
    /// <param name="onDoubleClicked">Called for the second of two quick clicks in place of the other.</param>
    public VehicleCard(TemplateSlot template, Action<VehicleInfo> onClicked, Action<VehicleInfo>? onDoubleClicked = null)
    {
        Root = template.Clone();
        Thumbnail = Root.Part<Icon>("thumb");
        _flag = Root.Part<Icon>("flag");
        _pinBadge = Root.Part<Control>("pin-badge");
        _name = Root.Part<TextBlock>("name");
        _rank = Root.Part<TextBlock>("rank");

        // By the times of the presses themselves: on a slow machine the second one may be heard a second later.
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

    /// <summary>Filled by whoever owns the card, when it is in sight.</summary>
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

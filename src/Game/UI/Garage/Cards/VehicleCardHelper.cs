using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Writes on cards of vehicles, whatever list they stand in. A card may lack any of the parts.</summary>
public static class VehicleCardHelper
{
    public static void BindBase(Control card, string rank, string name)
    {
        SetText(card, "rank", rank);
        SetText(card, "name", name);
    }

    /// <summary>Marks vehicles that can only be fought by their hit points.</summary>
    public static void BindModeBadge(Control card, VehicleInfo info)
    {
        if (UDocUIUtil.FindElement<TextBlock>(card, "mode-badge") is not { } badge)
            return;

        badge.Text = LocalizationManager.Get("HealthBased");
        badge.IsVisible = !info.IsSupportModuleMode();
    }

    /// <summary>Shows the flag under which a vehicle was built, if there is one.</summary>
    internal static void ShowFlag(Icon element, VehicleInfo vehicle)
    {
        Texture? flag = vehicle.GetFlagIcon();
        element.IsVisible = flag is not null;
        element.Sprite = UiSprite.Of(flag);
    }

    /// <summary>A nation has the flag of the oldest of its vehicles, so that it agrees with their cards. Designs mostly have no year.</summary>
    internal static void ShowFlag(Icon element, IEnumerable<VehicleInfo> nation) =>
        ShowFlag(element, nation.MinBy(static vehicle => vehicle.GetVehicleProduceYear() is > 0 and var year ? year : int.MaxValue)!);

    /// <summary>Writes a vehicle's name, what its maker says and which package it comes from. What is empty takes no room.</summary>
    internal static void Describe(VehicleInfo? vehicle, TextBlock name, TextBlock description, TextBlock origin)
    {
        name.Text = vehicle?.GetDisplayName();
        description.Text = vehicle?.GetDescription();
        origin.Text = vehicle?.GetLoadedBundleInfo() is { } bundle && !bundle.IsEmpty() ? bundle.GetDisplayName() : null;
        description.IsVisible = !string.IsNullOrEmpty(description.Text);
        origin.IsVisible = origin.Text is not null;
    }

    private static void SetText(Control card, string name, string text)
    {
        if (UDocUIUtil.FindElement<TextBlock>(card, name) is { } label)
            label.Text = text;
    }
}

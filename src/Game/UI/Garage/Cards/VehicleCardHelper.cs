using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Fills cards and labels with the data of vehicles.</summary>
public static class VehicleCardHelper
{
    public static void BindBase(Control card, string rank, string name)
    {
        SetText(card, "rank", rank);
        SetText(card, "name", name);
    }

    /// <summary>Marks vehicles that support only hit point damage.</summary>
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

    /// <summary>Shows the flag of a nation's oldest vehicle. Vehicles without a year, such as most custom designs, count as the newest.</summary>
    internal static void ShowFlag(Icon element, IEnumerable<VehicleInfo> nation) =>
        ShowFlag(element, nation.MinBy(static vehicle => vehicle.GetVehicleProduceYear() is > 0 and var year ? year : int.MaxValue)!);

    /// <summary>Writes a vehicle's name, its description and its package. The last two take no space if they are empty.</summary>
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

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

    public static void BindNationByIso(Control card, VehicleInfo info) => ShowFlag(UDocUIUtil.FindElement<Icon>(card, "nation"), info.GetNationType());

    /// <summary>Shows a nation's flag of today. Without one nothing changes.</summary>
    internal static void ShowFlag(Icon? element, NationType nation)
    {
        if (element is null || !FlagManager.Instance.TryGetFlagFromIso(nation.ToString().ToLowerInvariant(), out Flag? flag))
            return;

        element.Sprite = UiSprite.Of(flag.GetIconFromYear(0));
        element.IsVisible = true;
    }

    private static void SetText(Control card, string name, string text)
    {
        if (UDocUIUtil.FindElement<TextBlock>(card, name) is { } label)
            label.Text = text;
    }
}

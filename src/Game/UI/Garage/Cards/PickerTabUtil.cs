/*
 * Clones tab buttons from a template, styles each tab and its flag, and later fills the flag from
 * a group of vehicles.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Builds the tabs above lists of vehicles.</summary>
public static class PickerTabUtil
{
    public static Button Create(TemplateSlot template, Panel parent, string tabClass, string flagClass, string text)
    {
        var tab = (Button)template.CloneInto(parent);
        tab.Classes.Add(tabClass);
        FlagOf(tab)?.Classes.Add(flagClass);
        if (UDocUIUtil.FindElement<TextBlock>(tab, "tab-label") is { } label)
            label.Text = text;
        return tab;
    }

    /// <summary>
    /// Needs at least one vehicle and a tab with a "tab-flag" icon, which Create itself does not
    /// require.
    /// </summary>
    public static void ShowFlag(Button tab, IEnumerable<VehicleInfo> vehicles) => VehicleCardHelper.ShowFlag(FlagOf(tab)!, vehicles);

    private static Icon? FlagOf(Button tab) => UDocUIUtil.FindElement<Icon>(tab, "tab-flag");
}

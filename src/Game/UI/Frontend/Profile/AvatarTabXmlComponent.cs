/*
 * Switches between the pages of the profile screen and closes it. OnActivate wires the buttons and
 * then calls ApplyTab, the same path a click takes, so a page is selected from the start. ApplyTab
 * walks the pairs in Tabs; a page left out of them is neither shown nor hidden here.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tabs and close button of the profile screen.</summary>
public sealed class AvatarTabXmlComponent : AvatarXmlComponent
{
    private (Button Tab, Control Page)[] Tabs =>
    [
        (view.StatsTabButton, view.StatsScroll), (view.VehicleTabButton, view.VehicleView),
        (view.AvatarTabButton, view.AvatarScroll), (view.FlagTabButton, view.FlagScroll), (view.TitleTabButton, view.TitleScroll)
    ];

    public override void OnActivate()
    {
        foreach ((Button tab, _) in Tabs)
            tab.Click += (_, _) => ApplyTab(tab);
        view.CloseButton.Click += static (_, _) => Close();

        // Only a server keeps statistics.
        view.StatsTabButton.IsVisible = view.VehicleTabButton.IsVisible = AccountManager.IsConfigured;
        // With the statistics tabs hidden, the screen has to start on the avatar page.
        ApplyTab(AccountManager.IsConfigured ? view.StatsTabButton : view.AvatarTabButton);
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.AVATAR_PANEL);

    private void ApplyTab(Button chosen)
    {
        foreach ((Button tab, Control page) in Tabs)
            tab.Classes.Set("g-selected", page.IsVisible = tab == chosen);
    }
}

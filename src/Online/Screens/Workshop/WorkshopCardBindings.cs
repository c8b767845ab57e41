using Avalonia.Controls;
using Avalonia.Media;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>Bindings that cards and pages of packages share.</summary>
public static class WorkshopCardBindings
{
    private static readonly (float From, string Class)[] Tiers = [(80, "nws-rate-excellent"), (60, "nws-rate-good"), (40, "nws-rate-mixed"), (float.MinValue, "nws-rate-poor")];

    /// <summary>Shows the percentage of reviews that recommend the package. Hides it and returns false if there are no reviews.</summary>
    public static bool BindRatePill(Control box, TextBlock rateLabel, float rate, int totalReviews)
    {
        string tier = Array.Find(Tiers, tier => rate >= tier.From).Class;
        foreach ((_, string name) in Tiers)
            box.Classes.Set(name, totalReviews > 0 && name == tier);
        box.IsVisible = totalReviews > 0;
        rateLabel.Text = $"{(int)MathF.Round(rate)}%";
        return totalReviews > 0;
    }

    public static void BuildTagChips(Panel container, List<string>? tags, int maxChips)
    {
        container.Children.Clear();
        foreach (string tag in (tags ?? []).Take(maxChips).Where(static tag => !string.IsNullOrEmpty(tag)))
            container.Children.Add(new Border { Classes = { "nws-tag-chip" }, Child = new TextBlock { Text = "#" + tag } });
    }

    /// <summary>Rotates the element while it is visible.</summary>
    public static void Spin(Control spinner)
    {
        var turn = new RotateTransform();
        spinner.RenderTransform = turn;
        spinner.Every(16, () =>
        {
            if (spinner.IsEffectivelyVisible)
                turn.Angle = (turn.Angle + 8) % 360;
        });
    }

    /// <summary>Loads a picture from the server. The spinner is shown until the picture has arrived or failed.</summary>
    public static void LoadImage(Icon target, Control? spinner, string? url, int maxSize) => LoadAsync(target, spinner, url, maxSize).Forget("Loading a picture");

    private static async Task LoadAsync(Icon target, Control? spinner, string? url, int maxSize)
    {
        spinner?.IsVisible = url is not null;
        await RemoteImageCache.Default.ShowAsync(target, url, maxSize);
        if (RemoteImageCache.IsWanted(target, url))
            spinner?.IsVisible = false;
    }
}

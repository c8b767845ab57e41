using Avalonia.Controls;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>Reuses the rows of a list: creates missing rows, fills all with the new content, and hides superfluous ones.</summary>
public static class GridRecycler
{
    /// <param name="makeItem">Creates a row and adds it to the host.</param>
    public static void Populate(Panel host, int count, Action makeItem, Action<Control, int> bind)
    {
        while (host.Children.Count < count)
            makeItem();
        for (int i = 0; i < host.Children.Count; i++)
        {
            host.Children[i].IsVisible = i < count;
            if (i < count)
                bind(host.Children[i], i);
        }
    }

    public static void RebindVisible(Panel host, int count, Action<Control, int> bind)
    {
        for (int i = 0; i < Math.Min(host.Children.Count, count); i++)
            bind(host.Children[i], i);
    }
}

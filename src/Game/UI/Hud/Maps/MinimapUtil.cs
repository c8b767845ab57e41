using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Shared functions of the map views. A map's image consists of square tiles; bounds are metres in the world's X and Z.</summary>
public static class MinimapUtil
{
    private const string IconClass = "mm-icon";
    private const int GridCells = 10;

    private static MiniMapData? Tiles => MapDataManager.Instance.currentMap?.miniMapData;

    public static FractionPanel GetOverlay(Control root) => Find<FractionPanel>(root, "mm-overlay")!;

    /// <summary>Index of the first tile that contains the point; 0 if none does.</summary>
    public static int GetBatchIndex(Vector3 position)
    {
        for (int i = 0; i < Tiles?.batchs.Length; i++)
        {
            if (Contains(ComputeWorldBounds(i), position))
                return i;
        }

        return 0;
    }

    /// <summary>Bounds of one tile, or of all tiles together if the index is out of range.</summary>
    public static RectF ComputeWorldBounds(int batchIndex)
    {
        if (Tiles is not { batchs.Length: > 0 } map)
            return default;

        Vector3 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (MiniMapBatch tile in batchIndex >= 0 && batchIndex < map.batchs.Length ? map.batchs.AsSpan(batchIndex, 1) : map.batchs)
            (min, max) = (Vector3.Min(min, tile.startPoint), Vector3.Max(max, tile.startPoint));
        return new RectF(min.X, min.Z, max.X - min.X + map.batchSize, max.Z - min.Z + map.batchSize);
    }

    /// <summary>The smallest square that contains the bounds, around the same centre.</summary>
    public static RectF MakeSquareBounds(RectF bounds)
    {
        float side = MathF.Max(bounds.Width, bounds.Height);
        return new RectF(bounds.X + (bounds.Width - side) / 2, bounds.Y + (bounds.Height - side) / 2, side, side);
    }

    /// <summary>Whether the point lies inside the bounds or on their edge.</summary>
    public static bool Contains(RectF bounds, Vector3 point) =>
        point.X >= bounds.X && point.X <= bounds.X + bounds.Width && point.Z >= bounds.Y && point.Z <= bounds.Y + bounds.Height;

    /// <summary>Centres a marker in a <see cref="FractionPanel"/> on a point of the world, north up.</summary>
    public static void Place(Control mark, RectF bounds, Vector3 point)
    {
        if (bounds.Width <= 0 || bounds.Height <= 0)
            return;

        // Rounded, so that a vehicle that only rocks on its springs causes no repaint.
        int digits = mark.Parent is Control { Bounds.Width: > 500 } ? 4 : 3;
        FractionPanel.SetCentred(mark, true);
        FractionPanel.SetX(mark, Math.Round((point.X - bounds.X) / bounds.Width, digits));
        FractionPanel.SetY(mark, Math.Round(1 - (point.Z - bounds.Y) / bounds.Height, digits));
    }

    /// <summary>The unit that the player controls: his own, a friend's or one that he commands. Null without one.</summary>
    public static BaseInitSystem? PlayerUnit => LocalPlayerController.Instance?.Pawn?.InitSystem;

    /// <summary>Position of the player's unit, or of the camera if there is none.</summary>
    public static Vector3 GetPlayerPosition() => PlayerUnit?.GetPosition() ?? CamManager.Instance.GetGameCamera()?.Transform.Position ?? default;

    /// <summary>Shows the image of a tile. Returns false if it has none yet: images that the game renders itself arrive some frames later.</summary>
    public static bool LoadImage(Control root, int batchIndex)
    {
        if (Tiles?.GetTexture(batchIndex) is not { } picture)
            return false;

        Find<Icon>(root, "mm-image")?.Sprite = UiSprite.Of(picture);
        return true;
    }

    public static void EnsureMiniMapData() => MiniMapGenManager.Instance.EnsureMiniMapData();

    public static void SetupGridLines(Control root)
    {
        if (Find<FractionPanel>(root, "mm-grid-lines") is not { } grid)
            return;

        for (int i = 1; i < GridCells; i++)
        {
            double fraction = (double)i / GridCells;
            grid.Children.Add(new Border { Classes = { "mm-grid-hline" }, [FractionPanel.YProperty] = fraction, [FractionPanel.WProperty] = 1.0 });
            grid.Children.Add(new Border { Classes = { "mm-grid-vline" }, [FractionPanel.XProperty] = fraction, [FractionPanel.HProperty] = 1.0 });
        }
    }

    public static void PopulateSceneIcons(Control root) => PopulateSceneIcons(root, ComputeWorldBounds(-1));

    /// <summary>Replaces the icons of the scene by those that lie within the bounds.</summary>
    public static void PopulateSceneIcons(Control root, RectF bounds)
    {
        if (bounds.Width <= 0 || bounds.Height <= 0)
            return;

        FractionPanel overlay = GetOverlay(root);
        ClearSceneIcons(overlay);
        foreach (ISceneItemUI item in SceneItemUISystem.Instance.Items.Where(item => item.icon is not null && Contains(bounds, item.iconPosition)))
        {
            var icon = new Icon { Classes = { IconClass }, Sprite = UiSprite.Of(item.icon), IsHitTestVisible = false };
            Place(icon, bounds, item.iconPosition);
            overlay.Children.Add(icon);
        }
    }

    public static void ClearSceneIcons(Panel overlay) => overlay.Children.RemoveAll([.. overlay.Children.Where(static child => child.Classes.Contains(IconClass))]);

    /// <summary>First descendant with a style class.</summary>
    public static T? Find<T>(Control root, string styleClass) where T : Control =>
        root.GetLogicalDescendants().OfType<T>().FirstOrDefault(element => element.Classes.Contains(styleClass));
}

using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>List of the patterns for the edited season.</summary>
public sealed class CamouflageListXmlComponent : CamouflageXmlComponent
{
    private CamouflageMainXmlComponent Main => Entity.Get<CamouflageMainXmlComponent>()!;

    /// <summary>No unsubscribing: the season's listeners are released with the screen.</summary>
    public override void OnActivate()
    {
        RefreshCamos(Main.camoType.Get());
        Main.camoType.OnValueChanged += (_, season) => RefreshCamos(season);
    }

    private void RefreshCamos(MapData.Season season)
    {
        // Vehicles wear the same green paint in spring and autumn: offer the patterns of both.
        CamouflageManager patterns = CamouflageManager.Instance;
        view.CamoGrid.Children.Clear();
        foreach (var pattern in patterns.GetSeasonCamo(season).Union(season == MapData.Season.Spring ? patterns.GetSeasonCamo(MapData.Season.Autumn) : []))
        {
            Control item = ctrl.GetTemplate("tpl-camo-item")!.CloneInto(view.CamoGrid);
            item.Tag = pattern.GetDescription().name;
            ShowPattern(item.Part<TexturePreview>("camo-thumb"), pattern);
            UDocUIUtil.OnClick(item, () => VtrEventManager.DispatchEvent(new CamouflagePickEvent { CamoProxy = pattern }));
        }

        MarkChosen(view.CamoGrid, Main.Paint.PatternIn(season));
    }
}

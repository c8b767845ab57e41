/*
 * Runs the garage's paint screen, with one controller that adds four child components and saves on
 * closing. CamouflageXmlComponent gives its subclasses the current vehicle and shared helpers for
 * marking list items and showing pattern images, while CamouflagePanel_ViewBinding holds the
 * controls they work on. The controller checks for a vehicle in OnActivate before it adds the
 * components, and CamouflageXmlComponent relies on that check when PreActivate fetches the vehicle
 * again.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen for painting the vehicle in the garage. Changes are visible at once, and are saved when the screen closes.</summary>
public sealed class CamouflageXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "camouflage_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(CamouflagePanel_ViewBinding);

    public override void OnActivate()
    {
        // Without a vehicle there is nothing to paint, so no component is added and the screen
        // stays without its functions.
        if (GarageManager.Instance.GetVehicle() is null)
            return;

        AddChild<CamouflageMainXmlComponent>();
        AddChild<CamouflageCustomTexXmlComponent>();
        AddChild<CamouflageListXmlComponent>();
        AddChild<CamouflageSkinCenterXmlComponent>();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        // Quitting the game skips both saves, but the base class has already done its own clean-up
        // by then.
        if (GameRoot.IsQuitting)
            return;

        AchievementManager.Instance.SaveStorage();
        CommonDataManager.Instance.SaveStorage();
    }
}

/// <summary>A part of the paint screen.</summary>
public abstract class CamouflageXmlComponent : UIChildComponent<CamouflageXmlCtrl, CamouflagePanel_ViewBinding>
{
    protected const string SelectedClass = "g-selected";

    /// <summary>
    /// Null until PreActivate has run, so constructors and field initialisers of subclasses must
    /// not read it.
    /// </summary>
    protected BaseInitSystem Vehicle { get; private set; } = null!;

    public override void PreActivate()
    {
        base.PreActivate();
        Vehicle = GarageManager.Instance.GetVehicle()!;
    }

    /// <summary>Marks the items of a list that have this tag.</summary>
    protected static void MarkChosen(Panel list, string tag)
    {
        // Goes through the whole list, so the mark also disappears from the item chosen before.
        // Equals compares the text, whereas == would compare references because Tag is an object.
        // An item without a tag is never marked.
        foreach (Control item in list.Children)
            item.Classes.Set(SelectedClass, tag.Equals(item.Tag));
    }

    /// <summary>Shows the pattern's image; none if the pattern is null or cannot be loaded.</summary>
    protected static void ShowPattern(TexturePreview preview, DynamicResourceProxy<CamouflageData, CamouflageDescription>? pattern)
    {
        // A pattern whose description names a file is shown from that file, without loading its
        // asset. A null pattern makes the whole expression null, and so takes the other branch.
        if (pattern?.GetDescription().file is { } file)
            preview.Show(file);
        else
            preview.Show(ThumbnailOf());

        // For a null pattern this completes at once with null; otherwise it waits for the asset,
        // and a missing asset also gives null.
        async Task<Texture?> ThumbnailOf() => pattern is null ? null : (await pattern.AsyncLoadAsset())?.camoThumbnail;
    }
}

public sealed class CamouflagePanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!, SyncButton = null!;

    // Seasons, and images of patterns.
    public Button SpringButton = null!, SummerButton = null!, WinterButton = null!;
    public TexturePreview SpringIcon = null!, SummerIcon = null!, WinterIcon = null!, PatternIcon = null!;

    // Pattern of the edited season.
    public Panel CamoGrid = null!;
    public Button ClearCamouflageButton = null!;
    public SliderField IntensitySlider = null!, DirtySlider = null!;

    // Pattern colours.
    public Control PatternSection = null!;
    public Button PatternRedButton = null!, PatternGreenButton = null!, PatternBlueButton = null!, PatternBlackButton = null!, ClearPatternButton = null!;

    // Mask of worn paint.
    public Control MaskSection = null!;
    public Panel MaskList = null!;
    public Button ClearMaskButton = null!;

    // Skins.
    public Control CustomTexSection = null!;
    public Panel CustomTexList = null!;
    public Button ExportTexButton = null!, SyncFolderButton = null!, ClearCustomTexButton = null!;

    // The skin centre.
    public Button SkinCenterButton = null!, SkinCenterCloseButton = null!, SkinCenterOnlineButton = null!, SkinCenterLocalButton = null!, SkinCenterWebUploadButton = null!;
    public Control SkinCenterOverlay = null!, SkinCenterDetailPanel = null!, SkinCenterDetailInstalledLabel = null!;
    public Toggle SkinCenterCurrentVehicleToggle = null!;
    public TextField SkinCenterSearchField = null!;
    public Panel SkinCenterGrid = null!, SkinCenterTextureStrip = null!;
    public Button SkinCenterSearchButton = null!, SkinCenterPreviousButton = null!, SkinCenterNextButton = null!, SkinCenterPrimaryButton = null!;
    public TextBlock SkinCenterVehicleLabel = null!, SkinCenterPageLabel = null!, SkinCenterStatusLabel = null!;
    public TextBlock SkinCenterDetailTitleLabel = null!, SkinCenterDetailAuthorLabel = null!, SkinCenterDetailDescriptionLabel = null!, SkinCenterVehicleMetaLabel = null!;
    public TextBlock SkinCenterTextureMetaLabel = null!, SkinCenterSourceMetaLabel = null!, SkinCenterSchemaMetaLabel = null!;
    public TextBlock SkinCenterResultCountLabel = null!, SkinCenterEmptyState = null!;
    public Icon SkinCenterDetailCover = null!;
    public ProgressBar SkinCenterDownloadProgress = null!;
}

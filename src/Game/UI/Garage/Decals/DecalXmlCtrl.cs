/*
 * Assembles the decal editor from components that share one view and one DecalGameMode. The mode
 * holds the state: components change the selected slot or a placement there, and its notifications
 * make each of them redraw through Refresh. DecalXmlComponent supplies this link, along with the
 * lookup of decal pictures. The main component announces when the editor opens and closes.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>The screen of <see cref="DecalGameMode"/>, which opens and closes it.</summary>
public sealed class DecalXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "decal_ui.udoc";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(DecalPanel_ViewBinding);

    public override void OnActivate()
    {
        // Without the mode, the components would have a null gameMode and fail in their listeners,
        // so none is added.
        if (!GameModeManager.Instance.TryGetGameMode(out DecalGameMode? _))
            return;

        AddChild<DecalMainXmlComponent>();
        AddChild<DecalSlotXmlComponent>();
        // DecalItemListXmlComponent fetches this component from the entity, without a null check,
        // to place a new decal.
        AddChild<DecalInteractXmlComponent>();
        AddChild<DecalItemListXmlComponent>();
        AddChild<DecalHierarchyXmlComponent>();
    }
}

/// <summary>Part of the decal screen. The view is rebuilt for each opening, so its buttons need no unsubscribing.</summary>
public abstract class DecalXmlComponent : UIChildComponent<DecalXmlCtrl, DecalPanel_ViewBinding>
{
    protected const string SelectedClass = "g-selected";

    /// <summary>
    /// Set in PreActivate, so OnActivate can already use it, but a constructor cannot.
    /// </summary>
    protected DecalGameMode gameMode { get; private set; } = null!;

    /// <summary>Index of the selected slot.</summary>
    protected int SlotId => gameMode.decalSlotIndex.Get();

    public override void PreActivate()
    {
        base.PreActivate();
        GameModeManager.Instance.TryGetGameMode(out DecalGameMode? mode);
        // The screen adds its components only after finding this mode, which is why null is ruled
        // out here.
        gameMode = mode!;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // A new selection and a changed placement lead to the same full redraw. The direct call at
        // the end shows the state at opening, so an override of Refresh must find its controls
        // already built by OnActivate.
        Listen(gameMode.decalSlotIndex, (_, _) => Refresh());
        Listen(gameMode.OnPlacementChanged, Refresh);
        Refresh();
    }

    /// <summary>
    /// Tries the icon of a solid item first, then the file of a known decal. A decal that is
    /// unknown or has no file is loaded by its guid.
    /// </summary>
    protected static void ShowPicture(TexturePreview preview, string decalGuid, string itemGuid)
    {
        if (DIYDataManager.Instance.GetData(itemGuid) is { } part)
            preview.Show(part.icon);
        else if (VehicleDecalDataManager.Instance.TryGetTextureInfo(decalGuid, out DecalTextureInfo? decal) && decal.file is { } file)
            preview.Show(file);
        else
            preview.Show(VehicleDecalDataManager.Instance.AsyncGetDecalTexture(decalGuid));
    }

    /// <summary>Override this to show the current state of the slots.</summary>
    protected virtual void Refresh() { }
}

/// <summary>Exit button of the editor.</summary>
public sealed class DecalMainXmlComponent : DecalXmlComponent
{
    public override void OnActivate()
    {
        // Leaves the game mode instead of removing the screen, as the mode is what closes it.
        view.CloseButton.Click += static (_, _) => GameModeManager.Instance.ExitGameMode();
        // Paired with the call in OnDeactivate, so listeners also learn when the editor closes.
        Announce(isActive: true);
    }

    public override void OnDeactivate()
    {
        Announce(isActive: false);
        base.OnDeactivate();
    }

    private static void Announce(bool isActive) => VtrEventManager.DispatchEvent(new DecalPanelToggledEvent { IsActive = isActive });
}

public sealed class DecalPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    /// <summary>
    /// The position of a row in HierarchyList is the index of its part, so no other control may be
    /// added there.
    /// </summary>
    public Panel DecalList = null!, HierarchyList = null!;

    // The slots, and the decal in the selected slot.
    public Panel SlotList = null!;
    /// <summary>
    /// Visible only while the selected slot holds a decal.
    /// </summary>
    public Control ToolBar = null!;
    public TextBlock SlotNameLabel = null!, HintLabel = null!;
    public Button ClearSlotButton = null!;

    // Placement.
    public Toggle GizmoToggle = null!, AutoSlotToggle = null!, ScaleUniformToggle = null!;
    public Button NoneButton = null!, PositionButton = null!, RotateButton = null!, ScaleButton = null!;
    public Control PositionPanel = null!, RotatePanel = null!, ScalePanel = null!;
    /// <summary>
    /// Each receives three rows from DecalInteractXmlComponent, in the order X, Y, Z.
    /// </summary>
    public Panel PositionRows = null!, RotateRows = null!, ScaleRows = null!;
    public Button ResetPositionButton = null!, ResetRotateButton = null!, ResetScaleButton = null!;
}

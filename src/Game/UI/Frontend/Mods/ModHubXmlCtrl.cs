/*
 * Defines the mod screen: its layout file, its order, its binding type and its single child.
 * ModHubXmlComponent holds the behaviour and works on the controls of ModHub_ViewBinding.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>All packages that the game knows. The player's own can be deleted here.</summary>
public sealed class ModHubXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "modhub_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(ModHub_ViewBinding);

    public override void OnActivate() => AddChild<ModHubXmlComponent>();
}

public sealed class ModHub_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public TextField SearchField = null!;
    public TextBlock SelectionCountLabel = null!;
    public Button SelectAllButton = null!;
    public Button ClearSelectionButton = null!;
    public Button BatchDeleteButton = null!;
    public VirtualizedList ModList = null!;
    public Control DetailHintLabel = null!;
    public Control DetailContent = null!;
    public TextBlock ModNameLabel = null!;
    public TextBlock DescriptionLabel = null!;
    /// <summary>
    /// This label and those for support, meta and errors are hidden through their parent when
    /// empty, so each needs a parent of its own in the layout.
    /// </summary>
    public TextBlock AuthorLabel = null!;
    public TextBlock SupportLabel = null!;
    public TextBlock MetaLabel = null!;
    public TextBlock ErrorsLabel = null!;
    public Button DeleteButton = null!;
    public TextBlock TipLabel = null!;
}

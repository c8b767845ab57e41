/*
 * Holds the catalogue's search, count, drag preview and scrolling elements, which stay null until
 * assigned.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public TextField SearchField = null!;
    public TextBlock SearchHintLabel = null!, ItemCountLabel = null!, DragPreviewLabel = null!;
    public ScrollViewer ProjCategorySidebarScroll = null!, ProjGridScroll = null!;
}

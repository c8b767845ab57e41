/*
 * Lists, inspects, searches and clicks UI elements for debug requests, and answers each with plain
 * text. The search and click routes start from GetRoots, which puts open popups before the
 * documents, while the tree route walks the documents only. They all descend through Children,
 * which hides template parts, so the routes agree on what counts as an element. Find picks a
 * single element for inspecting and clicking, whereas HandleQuery reports every match. PlaceOf
 * supplies the window rectangle in each reply, and no state is kept between requests.
 */
using System.Text;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Controls.Presenters;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Media;
using Avalonia.VisualTree;

namespace Vantrel.Core.DebugServer;

/// <summary>
/// Routes for listing and clicking the UI elements of all screens. Parts of a control's template are left out. Positions are in window
/// pixels from the top left, as in the mouse routes.
/// </summary>
public static class UIToolkitHandler
{
    /// <summary>
    /// MaxChildren limits only the list in Describe; the tree prints children without a limit on
    /// their number.
    /// </summary>
    private const int DefaultDepth = 5, MaxTreeDepth = 30, ShortText = 30, MaxChildren = 20;

    /// <summary>
    /// Looked up on each use, so it follows the current SceneHost instead of holding on to an old
    /// one.
    /// </summary>
    private static UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    /// <summary>
    /// Replies with one header per document, followed by its indented elements.
    /// </summary>
    public static void HandleTree(DebugRequest request)
    {
        // Without a depth the default of 5 applies. Text that gives no number counts as 0 and is
        // raised to 1, and 99 is lowered to 30.
        int depth = Math.Clamp(request.Query["depth"] is { } text ? RequestValueParser.Int(text) ?? 0 : DefaultDepth, 1, MaxTreeDepth);
        string filter = request.Query["filter"] ?? "";
        List<UiCanvas> documents = GetUIDocuments();
        if (documents.Count == 0)
        {
            DebugHttpHelper.SendText(request, "No UI document found in the scene");
            return;
        }

        var reply = new StringBuilder();
        foreach ((int i, UiCanvas document) in documents.Index())
        {
            // The header is written whatever the filter is, so a document without matching
            // elements still shows up. The index counts hidden documents too.
            reply.AppendLine($"[{i}] {nameof(UiCanvas)}: \"{document.Object.Name}\" sortOrder={document.Order}");
            CollectTree(document.Root, reply, 1, depth, filter);
        }

        DebugHttpHelper.SendText(request, reply.ToString());
    }

    /// <summary>
    /// Needs the exact name, including case. If several elements share it, Find decides which one
    /// is described.
    /// </summary>
    public static void HandleInspect(DebugRequest request)
    {
        string? name = request.Query["name"];
        if (string.IsNullOrEmpty(name))
            DebugHttpHelper.SendText(request, "Usage: /ui_inspect?name=ElementName");
        else if (FindElementByName(name) is { } element)
            DebugHttpHelper.SendText(request, Describe(element));
        else
            DebugHttpHelper.SendText(request, $"Element '{name}' not found");
    }

    public static void HandleClick(DebugRequest request)
    {
        (string? name, string? text) = (request.Query["name"], request.Query["text"]);
        if (string.IsNullOrEmpty(name) && string.IsNullOrEmpty(text))
        {
            DebugHttpHelper.SendText(request, "Usage: /ui_click?name=ElementName  or  /ui_click?text=ButtonText");
            return;
        }

        // If both parameters are given, the text wins and the name is ignored.
        bool isByText = !string.IsNullOrEmpty(text);
        string label = isByText ? $"text='{text}'" : $"name='{name}'";
        Control? element = isByText ? FindElementByText(text!) : FindElementByName(name!);
        DebugHttpHelper.SendText(request, element is null ? $"Element {label} not found" : Click(element, label));
    }

    /// <summary>
    /// Unlike the click route, this one lists all matches, including hidden and disabled elements.
    /// </summary>
    public static void HandleQuery(DebugRequest request)
    {
        // Only the first non-empty parameter counts, in the order text, selector, class, type; an
        // empty one falls through to the next. The selector is compared with the element's name
        // and is not parsed. The type must equal the short class name, so "Button" does not find
        // classes derived from it.
        Func<Control, bool>? isWanted =
            request.Query["text"] is { Length: > 0 } text ? element => HasText(element, text)
            : request.Query["selector"] is { Length: > 0 } name ? element => element.Name == name
            : request.Query["class"] is { Length: > 0 } style ? element => element.Classes.Contains(style)
            : request.Query["type"] is { Length: > 0 } type ? element => element.GetType().Name == type
            : null;
        if (isWanted is null)
        {
            DebugHttpHelper.SendText(request, "Usage: /ui_query?text=ButtonText  or  ?selector=Name  or  ?class=className  or  ?type=Button");
            return;
        }

        var lines = new List<string>();
        foreach ((string source, Control root) in GetRoots())
        {
            foreach (Control element in All(root).Where(isWanted))
            {
                // A hidden element has an empty rectangle and is listed as (0,0 0x0).
                Rect bounds = PlaceOf(element);
                string shownName = string.IsNullOrEmpty(element.Name) ? "(unnamed)" : element.Name;
                lines.Add($"  [{source}] {element.GetType().Name} #{shownName}{ShortTextOf(element)} ({bounds.X:F0},{bounds.Y:F0} {bounds.Width:F0}x{bounds.Height:F0})");
            }
        }

        DebugHttpHelper.SendText(request, lines.Count == 0 ? "No matches found" : $"Found {lines.Count} match(es):\n{string.Join('\n', lines)}");
    }

    /// <summary>The documents of all screens, including hidden ones.</summary>
    public static List<UiCanvas> GetUIDocuments()
    {
        List<UiCanvas> documents = Scene.Collect<UiCanvas>(inactive: true);
        // The callers use Root without a null check, so documents that have none must be dropped
        // here.
        documents.RemoveAll(static document => document.Root is null);
        return documents;
    }

    /// <summary>The first matching element that is visible and enabled, or else the first one of all.</summary>
    public static Control? FindElementByName(string name) => Find(element => element.Name == name);

    /// <inheritdoc cref="FindElementByName"/>
    public static Control? FindElementByText(string text) => Find(element => HasText(element, text));

    /// <summary>The text of an element, or null. Never returns a password.</summary>
    public static string? GetElementText(Control element) => element switch
    {
        // A text with several colours consists of inlines.
        TextBlock line => line.Text ?? line.Inlines?.Text,
        _ when ObjectReflector.IsSecret(element) => null,
        TextBox field => field.Text,
        Button { Content: string caption } => caption,
        Button { Content: TextBlock caption } => GetElementText(caption),
        _ => null
    };

    /// <summary>The roots of all elements: open popups come first, since they are above all documents.</summary>
    private static IEnumerable<(string Name, Control Root)> GetRoots() =>
    [
        .. Ui.Root.GetVisualDescendants().OfType<OverlayPopupHost>().Select(static list => ("open list", (Control)list)),
        .. GetUIDocuments().Select(static document => (document.Object.Name, document.Root))
    ];

    /// <summary>
    /// Gathers the matches from all roots before choosing. If a hidden screen and a visible one
    /// both have an "Ok" button, the visible one wins even if it comes later. The fallback to an
    /// unusable match lets Click answer "is hidden" or "is disabled" rather than "not found".
    /// </summary>
    private static Control? Find(Func<Control, bool> isWanted)
    {
        Control[] found = [.. GetRoots().SelectMany(static place => All(place.Root)).Where(isWanted)];
        return Array.Find(found, static element => element.IsEffectivelyVisible && element.IsEffectivelyEnabled) ?? found.FirstOrDefault();
    }

    /// <summary>
    /// Matches a part of the text and ignores case, so "play" also finds "Display". An element
    /// whose text is null, such as a secret field, does not match.
    /// </summary>
    private static bool HasText(Control element, string text) => GetElementText(element)?.Contains(text, StringComparison.OrdinalIgnoreCase) == true;

    /// <summary>The element with all its descendants, parents before their children.</summary>
    private static IEnumerable<Control> All(Control element) => Children(element).SelectMany(All).Prepend(element);

    /// <summary>The child elements. Skips elements that only belong to a template.</summary>
    private static IEnumerable<Control> Children(Visual element) => element.GetVisualChildren().OfType<Control>()
        .SelectMany(static child => IsElement(child) ? [child] : Children(child));

    /// <summary>
    /// Children looks inside the controls that fail this test instead of dropping them. The content
    /// of a button therefore appears directly below the button, without the presenter in between.
    /// </summary>
    private static bool IsElement(Control control) => control.TemplatedParent is null && control is not ContentPresenter;

    /// <summary>
    /// Appends the element and then its descendants, depth first. The filter only suppresses lines:
    /// children of an element that does not match are still visited, and they keep the indentation
    /// of their real level.
    /// </summary>
    private static void CollectTree(Control element, StringBuilder reply, int level, int maxDepth, string filter)
    {
        // Roots are at level 1, so a depth of 1 prints the roots alone.
        if (level > maxDepth)
            return;

        string line = $"{new string(' ', 2 * level)}{Line(element)}";
        // Every string contains the empty one, so a request without a filter prints every line.
        // The filter sees the whole line, including classes, text and marks such as [hidden].
        if (line.Contains(filter, StringComparison.OrdinalIgnoreCase))
            reply.AppendLine(line);
        foreach (Control child in Children(element))
            CollectTree(child, reply, level + 1, maxDepth, filter);
    }

    /// <summary>
    /// Builds a line such as: Button#Start .primary "Play" (10,20 100x40) [disabled]. The marks
    /// show the element's own flags, whereas the rectangle depends on its ancestors too. A child of
    /// a hidden panel thus has no rectangle, but no [hidden] mark either.
    /// </summary>
    private static string Line(Control element)
    {
        string name = string.IsNullOrEmpty(element.Name) ? "" : $"#{element.Name}";
        string classes = string.Join('.', ClassesOf(element));
        Rect bounds = PlaceOf(element);
        return element.GetType().Name + name
            + (classes.Length > 0 ? $" .{classes}" : "")
            + ShortTextOf(element)
            + (bounds.Width > 0 || bounds.Height > 0 ? $" ({bounds.X:F0},{bounds.Y:F0} {bounds.Width:F0}x{bounds.Height:F0})" : "")
            + (element.IsVisible ? "" : " [hidden]")
            + (element.IsEnabled ? "" : " [disabled]");
    }

    /// <summary>
    /// Begins with a space, so that callers can append it directly; it is empty if there is no
    /// text.
    /// </summary>
    private static string ShortTextOf(Control element) =>
        GetElementText(element) is { Length: > 0 } text ? $" \"{DebugHttpHelper.Truncate(text, ShortText)}\"" : "";

    /// <summary>The element's style classes, without pseudo-classes such as the one for hovering.</summary>
    private static IEnumerable<string> ClassesOf(Control element) => element.Classes.Where(static name => name[0] != ':');

    /// <summary>The element's rectangle in the window. Empty if it is hidden.</summary>
    private static Rect PlaceOf(Control element) =>
        element.IsEffectivelyVisible && element.TransformToVisual(Ui.Root) is { } place ? new Rect(element.Bounds.Size).TransformToAABB(place) * Ui.Scale : default;

    /// <summary>
    /// Writes a report with one property per line. Unlike the lines of the tree, it gives the
    /// element's text in full.
    /// </summary>
    private static string Describe(Control element)
    {
        Rect bounds = PlaceOf(element);
        // Padding is declared separately by templated controls and decorators, so both are tried;
        // other types are reported with 0.
        Thickness margin = element.Margin, padding = (element as TemplatedControl)?.Padding ?? (element as Decorator)?.Padding ?? default;
        string layout = element is StackPanel stack ? stack.Orientation.ToString() : element.GetType().Name;
        var background = element.GetValue(element is TemplatedControl ? TemplatedControl.BackgroundProperty : Border.BackgroundProperty);
        List<Control> children = [.. Children(element)];
        // Uses the same test as Children, so the parent named here is the one under which the tree
        // shows the element, not a template part.
        Control? parent = element.GetVisualAncestors().OfType<Control>().FirstOrDefault(IsElement);

        var reply = new StringBuilder();
        reply.AppendLine($"=== {element.GetType().Name} #{element.Name} ===");
        reply.AppendLine($"Type: {element.GetType().FullName}");
        reply.AppendLine($"Classes: {string.Join(", ", ClassesOf(element))}");
        reply.AppendLine($"Enabled: {element.IsEnabled}");
        reply.AppendLine($"Visible: {element.IsVisible}");
        reply.AppendLine($"PickingMode: {(element.IsHitTestVisible ? "Position" : "Ignore")}");
        // This rectangle is in window pixels, after transforms and UI scale, while Size below is
        // in layout units. At a scale of 2, an untransformed element 100 units wide has w=200.0
        // here and 100.0 there. Only this one is empty for a hidden element.
        reply.AppendLine($"WorldBound: x={bounds.X:F1} y={bounds.Y:F1} w={bounds.Width:F1} h={bounds.Height:F1}");
        reply.AppendLine($"Size: {element.Bounds.Width:F1} x {element.Bounds.Height:F1}");
        // Margin and padding are written as top, right, bottom, left, which differs from the order
        // of Thickness's constructor: left, top, right, bottom.
        reply.AppendLine($"Margin: {margin.Top:F0} {margin.Right:F0} {margin.Bottom:F0} {margin.Left:F0}");
        reply.AppendLine($"Padding: {padding.Top:F0} {padding.Right:F0} {padding.Bottom:F0} {padding.Left:F0}");
        reply.AppendLine($"HorizontalAlignment: {element.HorizontalAlignment} VerticalAlignment: {element.VerticalAlignment}");
        reply.AppendLine($"Layout: {layout}");
        reply.AppendLine($"BgColor: {Describe(background)}");
        reply.AppendLine($"Color: {Describe(element.GetValue(TextElement.ForegroundProperty))}");
        reply.AppendLine($"FontSize: {element.GetValue(TextElement.FontSizeProperty)}");
        reply.AppendLine($"Opacity: {element.Opacity}");
        if (GetElementText(element) is { Length: > 0 } text)
            reply.AppendLine($"Text: \"{text}\"");
        reply.AppendLine($"Children: {children.Count}");
        // With more than 20 children only the count is given, not a shortened list.
        if (children.Count <= MaxChildren)
        {
            // A child without a name shows its type twice.
            foreach (Control child in children)
                reply.AppendLine($"  - {child.GetType().Name} {(string.IsNullOrEmpty(child.Name) ? child.GetType().Name : $"#{child.Name}")}");
        }

        reply.AppendLine($"Parent: {parent?.GetType().Name} #{parent?.Name}");
        return reply.ToString();
    }

    /// <summary>
    /// Channels are scaled from bytes to the range 0 to 1, so 128 becomes 0.502. No brush is
    /// reported as fully transparent black, and brushes without a single colour, such as gradients,
    /// by their type name.
    /// </summary>
    private static string Describe(IBrush? brush) => brush switch
    {
        ISolidColorBrush { Color: var c } => $"RGBA({c.R / 255f:F3}, {c.G / 255f:F3}, {c.B / 255f:F3}, {c.A / 255f:F3})",
        null => "RGBA(0.000, 0.000, 0.000, 0.000)",
        _ => brush.GetType().Name
    };

    /// <summary>Clicks the element directly, even if it is covered. Does not move the pointer.</summary>
    private static string Click(Control element, string label)
    {
        // An element that is no longer attached to a window cannot take a click. The checks run in
        // this order, so the reply names the first obstacle only.
        if (TopLevel.GetTopLevel(element) is null)
            return $"Element {label} has no panel, cannot click";
        if (!element.IsEffectivelyVisible)
            return $"Element {label} is hidden, cannot click";
        // The effective state includes the ancestors, so a button in a disabled panel is refused
        // as well.
        if (!element.IsEffectivelyEnabled)
            return $"Element {label} is disabled, cannot click";

        // Measured before the click, because the click may hide or move the element, and PlaceOf
        // would then give an empty or different rectangle.
        Rect bounds = PlaceOf(element);
        Ui.Input.Click(element);
        return $"Clicked {label} at ({bounds.Center.X:F0}, {bounds.Center.Y:F0})";
    }
}

/*
 * Shows the members of one object in the detail panel and lets the user open nested objects.
 * Target is that object: the last frame of _inspectStack, or _shownComponent when the stack is
 * empty. ShowComponent receives the selected component on each refresh: the same component gets
 * new texts in its existing rows, while another one clears the stack and rebuilds the panel.
 * Opening a nested object or going back by a breadcrumb changes the stack and rebuilds the panel
 * too.
 */
using System.Collections;
using Avalonia.Controls;
using Vantrel.Core.DebugServer;

namespace Vantrel.Core;

public sealed partial class GameLogEntityComponent
{
    private const int MaxElements = 100;
    private const string Unreadable = "(error reading)", HiddenText = "<hidden>";

    private readonly List<InspectFrame> _inspectStack = [];
    /// <summary>
    /// Rows that UpdateDetailValues can refresh, with members of the current Target. List elements
    /// and the Enabled, UpdateOrder and Parent rows are not in here, so they keep their text until
    /// the next rebuild.
    /// </summary>
    private readonly List<(TextBlock Label, ObjectMember Member)> _detailBindings = [];

    /// <summary>The component in the detail panel.</summary>
    private GameComponent? _shownComponent;

    private object? Target => _inspectStack.Count > 0 ? _inspectStack[^1].Target : _shownComponent;
    private Panel Details => (Panel)view.EntityDetailContainer.Content!;

    /// <summary>
    /// The order of the cases matters: a type that is both IList and IDictionary is shown as a
    /// list, and a destroyed engine object is caught before its name is read. A float of 0.5 gives
    /// 0.500, an array of three gives [3 items].
    /// </summary>
    public static string FormatValue(object? value) => value switch
    {
        null => "null",
        float or double => $"{value:F3}",
        Vector3 v => $"({v.X:F2}, {v.Y:F2}, {v.Z:F2})",
        Vector2 v => $"({v.X:F2}, {v.Y:F2})",
        Color c => $"({c.R:F2}, {c.G:F2}, {c.B:F2}, {c.A:F2})",
        EngineObject thing => thing.IsGone ? "null (destroyed)" : thing.Name,
        IList list => $"[{list.Count} items]",
        IDictionary dictionary => $"{{{dictionary.Count} entries}}",
        _ => value.ToString() ?? ""
    };

    /// <summary>Whether the panel can list the members of an object of this type.</summary>
    public static bool IsDrillable(Type? type) =>
        type is not null && !ObjectReflector.IsSimpleType(type) && type != typeof(RectF) && type != typeof(RectInt) && !typeof(EngineObject).IsAssignableFrom(type);

    private void ShowComponent(GameComponent? component)
    {
        // Keeps the opened objects and the scroll position while the same component stays
        // selected. Null differs from a shown component, so it empties the panel.
        if (component == _shownComponent)
        {
            UpdateDetailValues();
            return;
        }

        _shownComponent = component;
        _inspectStack.Clear();
        RebuildDetailPanel();
    }

    private void DrillInto(object target, string name)
    {
        _inspectStack.Add(new InspectFrame(target, name));
        RebuildDetailPanel();
    }

    /// <param name="depth">Index in the stack of the object to show again; -1 for the component.</param>
    private void DrillBack(int depth)
    {
        // With three frames, depth 0 removes two from index 1, and depth -1 removes all three from
        // index 0.
        _inspectStack.RemoveRange(depth + 1, _inspectStack.Count - depth - 1);
        RebuildDetailPanel();
    }

    private void UpdateDetailValues()
    {
        if (Target is not { } target)
            return;

        foreach ((TextBlock label, ObjectMember member) in _detailBindings)
            label.Text = Read(member, target, out _);
    }

    private void RebuildDetailPanel()
    {
        Details.Children.Clear();
        // The labels have just left the panel, so their bindings must go with them.
        _detailBindings.Clear();
        view.EntityDetailContainer.ScrollToHome();
        BuildBreadcrumbs();
        if (Target is not { } target)
            return;

        Type type = target.GetType();
        AddSection($"{(_inspectStack.Count > 0 ? _inspectStack[^1].Name : type.Name)}  ({type.Name})");
        // AddMembers leaves out what GameComponent declares, so these rows are added by hand.
        if (target is GameComponent component)
        {
            AddRow("Enabled", component.Enabled.ToString(), "");
            AddRow("UpdateOrder", $"{component.UpdateOrder}", "");
            if (component.Parent is not null)
                AddRow("Parent", component.Parent.GetType().Name, "");
        }

        AddMembers("Fields", ObjectReflector.PublicFields(type), target);
        AddMembers("Properties", ObjectReflector.PublicProperties(type), target);
        if (target is IList list)
            AddElements(list);
    }

    private void BuildBreadcrumbs()
    {
        view.BreadcrumbBar.Children.Clear();
        view.BreadcrumbBar.IsVisible = _inspectStack.Count > 0;
        AddBreadcrumb("◀ Component", -1, isFirst: true);
        foreach ((int depth, InspectFrame frame) in _inspectStack.Index())
            AddBreadcrumb(frame.Name, depth, isFirst: false);
    }

    private void AddBreadcrumb(string name, int depth, bool isFirst)
    {
        Control item = RootUI.GetTemplate("tpl-breadcrumb-item")!.CloneInto(view.BreadcrumbBar);
        item.Part<Control>("gl-breadcrumb-sep").IsVisible = !isFirst;
        TextBlock label = item.Part<TextBlock>("gl-breadcrumb-item");
        label.Text = name;
        // The last breadcrumb is the object on show and gets no link. For an empty stack that is
        // the first one, as its depth of -1 equals 0 - 1.
        if (depth == _inspectStack.Count - 1)
            return;

        label.Classes.Add("gl-breadcrumb-item--link");
        UDocUIUtil.OnClick(label, () => DrillBack(depth));
    }

    private void AddMembers(string title, IEnumerable<ObjectMember> members, object target)
    {
        ObjectMember[] shown = [.. members.Where(static member => member.DeclaringType != typeof(GameComponent))];
        if (shown.Length > 0)
            AddSection(title);
        foreach (ObjectMember member in shown)
        {
            string text = Read(member, target, out object? value);
            // The declared type decides whether the row can be clicked, and the member must have a
            // value now. One that is null can become clickable at the next rebuild.
            TextBlock label = AddRow(member.Name, text, member.Type.Name,
                value is not null && IsDrillable(member.Type) ? () => DrillInto(member) : null);

            // Do not refresh an unreadable member: its getter would throw twice a second.
            if (!member.IsHidden && text != Unreadable)
                _detailBindings.Add((label, member));
        }
    }

    private void AddElements(IList list)
    {
        AddSection($"Elements ({list.Count})");
        // A list of 250 gives 100 rows and a last one with (150 more). A click opens the element
        // read here, not the one found at that index later.
        for (int i = 0; i < Math.Min(list.Count, MaxElements); i++)
        {
            (object? element, string name) = (list[i], $"[{i}]");
            AddRow(name, FormatValue(element), element?.GetType().Name ?? "null", IsDrillable(element?.GetType()) ? () => DrillInto(element!, name) : null);
        }

        if (list.Count > MaxElements)
            AddRow("...", $"({list.Count - MaxElements} more)", "");
    }

    /// <summary>Opens a member. Its value may have changed since the row was created.</summary>
    private void DrillInto(ObjectMember member)
    {
        if (Target is not { } target)
            return;

        Read(member, target, out object? value);
        if (value is not null)
            DrillInto(value, member.Name);
    }

    /// <summary>
    /// The value is null for a hidden member and for one whose getter throws, and then nothing can
    /// be opened. If only the formatting throws, the text is Unreadable but the value is set.
    /// </summary>
    private static string Read(ObjectMember member, object target, out object? value)
    {
        value = null;
        if (member.IsHiddenIn(target))
            return HiddenText;

        try
        {
            value = member.Read(target);
            return FormatValue(value);
        }
        catch (Exception)
        {
            return Unreadable;
        }
    }

    private void AddSection(string title) => RootUI.GetTemplate("tpl-detail-section")!.CloneInto(Details).Part<TextBlock>("gl-detail-section-label").Text = title;

    /// <returns>The label of the value.</returns>
    private TextBlock AddRow(string name, string value, string type, Action? onClick = null)
    {
        Control row = RootUI.GetTemplate("tpl-detail-row")!.CloneInto(Details);
        TextBlock label = row.Part<TextBlock>("gl-detail-field-value");
        row.Part<TextBlock>("gl-detail-field-name").Text = name;
        row.Part<TextBlock>("gl-detail-field-type").Text = type;
        label.Text = value;
        if (onClick is not null)
        {
            row.Part<Control>("gl-detail-row").Classes.Add("gl-detail-row--drillable");
            UDocUIUtil.OnClick(row, onClick);
        }

        return label;
    }

    /// <summary>
    /// Holds the object as it was read when opened. A struct from a field is a boxed copy, so its
    /// rows do not follow later changes in its owner.
    /// </summary>
    private readonly record struct InspectFrame(object Target, string Name);
}

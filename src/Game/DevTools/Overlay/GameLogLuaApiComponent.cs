/*
 * Shows the scripting API's classes in a list and the methods of the selected class beside it.
 * Refresh starts each cycle, on showing the tab and on each change of the search text: it filters
 * the classes, drops the selection and empties the details. Each row carries its index into the
 * filtered list in its Tag, so a click leads to Select, which marks the row and has
 * BuildClassDetail fill the right side from templates.
 */
using Avalonia.Controls;
using Vantrel.Core.DebugServer;

namespace Vantrel.Core;

/// <summary>The tab with the reference of the scripting API, by class.</summary>
public sealed class GameLogLuaApiComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>
{
    private const int None = -1;

    /// <summary>
    /// Row tags and _selectedClassIndex are positions in this list, not in AllClasses. Whoever
    /// replaces it must also reset the selection and show the rows anew, as Refresh does.
    /// </summary>
    private List<LuaApiClassDoc> _filteredClasses = [];
    private int _selectedClassIndex = None;

    private Panel Methods => (Panel)view.ApiDetailContainer.Content!;

    /// <summary>
    /// A missing document counts as an empty one, so IsAvailable is then false and Refresh shows no
    /// rows.
    /// </summary>
    private static List<LuaApiClassDoc> AllClasses => GamePreLoadRoot.Instance.luaApiDoc?.classes ?? [];

    public static bool IsAvailable() => AllClasses.Count > 0;

    public override void OnActivate()
    {
        view.ApiClassList.MakeRow = () =>
        {
            Control row = RootUI.GetTemplate("tpl-api-class-item")!.Clone();
            // The index is read from the Tag at the click, not captured here, because
            // BindClassItem may since have bound the row to another index.
            UDocUIUtil.OnClick(row, () => Select((int)row.Tag!));
            return row;
        };
        view.ApiClassList.BindRow = BindClassItem;
        view.ApiSearchField.Changed += _ => Refresh();
    }

    public void Refresh()
    {
        // Case is ignored, and an empty search text is contained in every name, so it lists all
        // classes.
        _filteredClasses = AllClasses.FindAll(known => known.name.Contains(view.ApiSearchField.Value, StringComparison.OrdinalIgnoreCase));
        _selectedClassIndex = None;
        view.ApiClassList.ShowRows(_filteredClasses.Count);
        view.ApiDetailHeader.Text = "Select a class";
        view.ApiDetailDesc.IsVisible = false;
        Methods.Children.Clear();
    }

    private void Select(int index)
    {
        // Must be set before RefreshRows, since BindClassItem compares against it to mark the
        // selected row.
        _selectedClassIndex = index;
        view.ApiClassList.RefreshRows();
        BuildClassDetail(_filteredClasses[index]);
    }

    private void BindClassItem(Control row, int index)
    {
        LuaApiClassDoc known = _filteredClasses[index];
        row.Tag = index;
        row.Part<TextBlock>("gl-api-class-name").Text = known.name;
        row.Part<TextBlock>("gl-api-class-count").Text = $"({known.methods.Count})";
        row.Part<Control>("gl-api-class-item").Classes.Set("g-selected", index == _selectedClassIndex);
    }

    private void BuildClassDetail(LuaApiClassDoc known)
    {
        view.ApiDetailHeader.Text = known.fullName;
        Show(view.ApiDetailDesc, known.description);
        Methods.Children.Clear();
        view.ApiDetailContainer.ScrollToHome();
        foreach (LuaApiMethodDoc method in known.methods)
        {
            Control item = RootUI.GetTemplate("tpl-api-method-item")!.CloneInto(Methods);
            item.Part<TextBlock>("gl-api-method-signature").Text = LuaApiHandler.Signature(method);
            Show(item.Part<TextBlock>("gl-api-method-desc"), method.description);
            // One described parameter is enough to list them all: of two parameters with one
            // description, both get a row. With no description at all the table stays empty, as
            // the signature suffices.
            if (method.parameters.Exists(static parameter => !string.IsNullOrEmpty(parameter.description)))
                AddParameters(item.Part<Panel>("gl-api-param-table"), method.parameters);
            if (string.IsNullOrEmpty(method.returnType) || method.returnType == "void")
                continue;

            item.Part<Control>("gl-api-return-row").IsVisible = true;
            item.Part<TextBlock>("gl-api-return-type").Text = method.returnType;
            item.Part<TextBlock>("gl-api-return-desc").Text = method.returnDescription;
        }
    }

    private void AddParameters(Panel table, List<LuaApiParamDoc> parameters)
    {
        foreach (LuaApiParamDoc parameter in parameters)
        {
            Control row = RootUI.GetTemplate("tpl-api-param-row")!.CloneInto(table);
            row.Part<TextBlock>("gl-api-param-name").Text = parameter.name;
            row.Part<TextBlock>("gl-api-param-type").Text = parameter.type;
            row.Part<TextBlock>("gl-api-param-desc").Text = parameter.description;
        }
    }

    private static void Show(TextBlock label, string? text) => (label.Text, label.IsVisible) = (text, !string.IsNullOrEmpty(text));
}

/*
 * Turns a LuaApiDoc into Markdown text and leaves saving it to the caller. The public Write puts
 * the fixed introduction first, then one section per class in the order of the document, and the
 * private Write adds a list item for each member. Both append to the same StringBuilder.
 */
using System.Text;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Formats the reference of the script API as a page for modders.</summary>
public static class LuaApiPage
{
    /// <summary>
    /// Ends with one line break, and each section starts with another, which gives the empty line
    /// before a heading.
    /// </summary>
    private const string Head = """
        # What scripts can call

        `modding.md` explains how to begin. Each class below is a global name. Names with brackets are functions: `TeamAPI.GetEnemyTeam()` for the fronts, `player:GetTeam()` for an object that you hold. Names without are fields, which you can read and often set.

        - Where a `Vector3` is expected, three numbers do as well; `Vector3(1, 2, 3)` makes one. `Vector2`, `Quaternion` and `Color` work the same way.
        - Lists count from 1, and are copies: change one, and hand it back. `{number, number}` is a list of two.
        - A type without a section here can only be held and passed on.
        - Values of an enumeration are written `Team.red`.
        - What the game calls back is called only while your script runs.

        This page is made from the comments in the code: `dotnet run --project tools/ContentBuilder -c Release -- lua-api`.

        """;

    public static string Write(LuaApiDoc doc)
    {
        var page = new StringBuilder(Head);
        foreach (LuaApiClassDoc type in doc.classes)
        {
            page.Append($"\n## {type.name}\n");
            if (type.description.Length > 0)
                page.Append($"{type.description}\n");
            // Separates the list from the text above; a class without members needs no gap.
            if (type.methods.Count > 0)
                page.Append('\n');
            foreach (LuaApiMethodDoc method in type.methods)
                Write(page, method);
        }

        return page.ToString();
    }

    private static void Write(StringBuilder page, LuaApiMethodDoc method)
    {
        // Opens a code span that the return type's line closes. A method gives "Find(id: number):
        // string", a field just "id: number".
        page.Append($"- `{method.name}");
        if (!method.isValue)
            page.Append($"({string.Join(", ", method.parameters.Select(static parameter => $"{parameter.name}: {parameter.type}"))})");
        page.Append(method.returnType.Length > 0 ? $": {method.returnType}`" : "`");
        string returns = method.returnDescription.Length > 0 ? $"Returns: {method.returnDescription}" : "";
        // Drops empty parts before joining, so a missing summary leaves no stray space.
        string text = string.Join(" ", ((string[])[method.description, returns]).Where(static part => part.Length > 0));
        page.Append(text.Length > 0 ? $" {text}\n" : "\n");
        foreach (LuaApiParamDoc parameter in method.parameters.Where(static parameter => parameter.description.Length > 0))
            page.Append($"  - `{parameter.name}`: {parameter.description}\n");
    }
}

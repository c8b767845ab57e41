/*
 * Answers questions about the scripting API from the documentation that GamePreLoadRoot holds.
 * Handle chooses between one class, a search and the list of classes, and sends the text that the
 * chosen method returns. Signature formats a method for both the class view and the search, so a
 * change there shows in both.
 */
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Route for the reference of the scripting API.</summary>
public static class LuaApiHandler
{
    /// <summary>
    /// Lengths for shortened descriptions in the list of classes and in search results. Describe
    /// shows descriptions in full.
    /// </summary>
    private const int ShortClass = 100, ShortMethod = 160;

    public static void Handle(DebugRequest request)
    {
        // A missing root, documentation or list of classes ends up as an empty list, so the single
        // check of Count below covers them all.
        List<LuaApiClassDoc> classes = GamePreLoadRoot.IsValid ? GamePreLoadRoot.Instance.luaApiDoc?.classes ?? [] : [];
        // The first case that fits wins: with both class and search given, search is ignored. An
        // empty value, as in ?class=, counts as not given.
        DebugHttpHelper.SendText(request,
            classes.Count == 0 ? "Lua API doc is not available (GamePreLoadRoot not loaded or luaApiDoc empty)"
            : request.Query["class"] is { Length: > 0 } name ? HandleClass(classes, name)
            : request.Query["search"] is { Length: > 0 } text ? HandleSearch(classes, text)
            : ListClasses(classes));
    }

    /// <summary>The signature as in the reference: <c>Int32 Count(String text)</c>. A value without parameters has no brackets.</summary>
    public static string Signature(LuaApiMethodDoc method)
    {
        string type = string.IsNullOrEmpty(method.returnType) ? "void" : method.returnType;
        // A method without parameters still gets "()", which tells it apart from a value.
        string parameters = method.isValue ? "" : $"({string.Join(", ", method.parameters.Select(static parameter => $"{parameter.type} {parameter.name}"))})";
        return $"{type} {method.name}{parameters}";
    }

    private static string ListClasses(List<LuaApiClassDoc> classes)
    {
        var reply = new StringBuilder();
        reply.AppendLine($"Lua modding API — {classes.Count} classes. Use ?class=Name for full docs, ?search=text to find methods.");
        foreach (LuaApiClassDoc known in classes)
            reply.AppendLine($"  {known.name} ({known.methods.Count} methods){(string.IsNullOrEmpty(known.description) ? "" : $" — {OnOneLine(known.description, ShortClass)}")}");
        return reply.ToString();
    }

    private static string HandleClass(List<LuaApiClassDoc> classes, string name)
    {
        // An exact name, short or full, goes before partial matches. Otherwise a class whose name
        // is also part of another class's name could not be shown, as the reply would be a list of
        // both.
        if (classes.Find(known => Is(known.name) || Is(known.fullName)) is { } exact)
            return Describe(exact);

        // Partial matches look at the full name. A single one is described at once; several are
        // listed by full name, which can be used as the next query.
        List<LuaApiClassDoc> similar = classes.FindAll(known => Contains(known.fullName, name));
        return similar switch
        {
            [var only] => Describe(only),
            [] => $"Unknown class \"{name}\". Call lua_api with no parameters to list classes.",
            _ => $"Multiple classes match \"{name}\":\n{string.Concat(similar.Select(static known => $"  {known.fullName}\n"))}"
        };

        bool Is(string known) => known.Equals(name, StringComparison.OrdinalIgnoreCase);
    }

    private static string HandleSearch(List<LuaApiClassDoc> classes, string search)
    {
        var lines = new StringBuilder();
        int found = 0;
        foreach (LuaApiClassDoc known in classes)
        {
            foreach (LuaApiMethodDoc method in known.methods)
            {
                // A match in the class name lets through all methods of that class, whatever their
                // own names are.
                if (!Contains(known.name, search) && !Contains(method.name, search) && !Contains(method.description, search))
                    continue;

                // Methods are counted here, not lines, since a method with a description takes two
                // lines.
                found++;
                lines.AppendLine($"{known.name}.{Signature(method)}");
                if (!string.IsNullOrEmpty(method.description))
                    lines.AppendLine($"    {OnOneLine(method.description, ShortMethod)}");
            }
        }

        return found == 0 ? $"No methods match \"{search}\"" : $"{found} method(s) matching \"{search}\":\n{lines}";
    }

    private static string Describe(LuaApiClassDoc known)
    {
        var text = new StringBuilder();
        text.AppendLine(known.fullName);
        AppendIfAny(known.description, "");
        text.AppendLine();
        foreach (LuaApiMethodDoc method in known.methods)
        {
            text.AppendLine(Signature(method));
            AppendIfAny(method.description, "    ");
            foreach (LuaApiParamDoc parameter in method.parameters)
                AppendIfAny(parameter.description, $"    {parameter.name}: ");
            AppendIfAny(method.returnDescription, "    returns: ");
        }

        return text.ToString();

        // Adds to the StringBuilder of the enclosing method, and leaves out the whole line, prefix
        // included, if there is no description.
        void AppendIfAny(string? description, string before)
        {
            if (!string.IsNullOrEmpty(description))
                text.AppendLine(before + description);
        }
    }

    /// <summary>
    /// A null text counts as no match: the call then gives null, and the comparison with true makes
    /// it false.
    /// </summary>
    private static bool Contains(string? text, string search) => text?.Contains(search, StringComparison.OrdinalIgnoreCase) == true;
    /// <summary>
    /// Line feeds are replaced before shortening, which keeps an entry of a list on one line.
    /// </summary>
    private static string OnOneLine(string text, int length) => DebugHttpHelper.Truncate(text.Replace('\n', ' '), length);
}

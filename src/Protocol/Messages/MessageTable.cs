namespace GServerSharedLibs.Message;

/// <summary>Which record belongs to which number on a link. A record is named like its number, without the underscores.</summary>
internal static class MessageTable
{
    /// <param name="root">The namespace under which the link's records lie.</param>
    public static Dictionary<TId, Type> Find<TId>(string root) where TId : struct, Enum
    {
        Dictionary<string, Type> records = typeof(MessageTable).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(WireRecord)) && type.Namespace!.StartsWith(root + ".", StringComparison.Ordinal))
            .ToDictionary(static type => type.Name, StringComparer.OrdinalIgnoreCase);
        return Enum.GetValues<TId>().ToDictionary(static id => id, id => records[id.ToString().Replace("_", "")]);
    }
}

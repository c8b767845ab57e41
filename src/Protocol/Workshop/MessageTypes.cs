/*
 * Maps the workshop's message IDs to their types and back, for which each type may have only one
 * ID.
 */
using GServerSharedLibs.Message;

namespace WorkshopNetwork.MessageID;

public static class MessageTypes
{
    public static readonly IReadOnlyDictionary<MessageID, Type> IdToName = MessageTable.Find<MessageID>("WorkshopNetwork");
    /// <summary>
    /// Must stay below IdToName, as static fields are initialized in the order of the text. A type
    /// with two IDs would make ToDictionary throw.
    /// </summary>
    public static readonly IReadOnlyDictionary<Type, MessageID> NameToId = IdToName.ToDictionary(static pair => pair.Value, static pair => pair.Key);
}

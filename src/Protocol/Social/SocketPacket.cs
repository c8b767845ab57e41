using System.Globalization;
using System.Text.Json;

namespace Vantrel.Protocol;

/// <summary>
/// One message of the chat socket: a Socket.IO packet (revision 5) inside an Engine.IO message (revision 4), as text. Other messages of
/// Engine.IO are a digit and, when the connection opens, a JSON object.
/// </summary>
/// <param name="Type">One of the digits below.</param>
/// <param name="Namespace">With its slash; empty for the default one.</param>
/// <param name="Id">Number of an event that requests an acknowledgement, and of that acknowledgement; otherwise null.</param>
/// <param name="Data">JSON: an array for events and acknowledgements, an object or nothing for the rest.</param>
public readonly record struct SocketPacket(char Type, string Namespace, int? Id, string Data)
{
    public const char Connect = '0', Disconnect = '1', Event = '2', Ack = '3', Refused = '4';

    /// <summary>Message types of Engine.IO.</summary>
    public const char Open = '0', Close = '1', Ping = '2', Pong = '3', Message = '4';

    /// <summary>An event, or a request if it has an ID.</summary>
    public static SocketPacket ForEvent(string space, int? id, string name, string? payload) => new(Event, space, id, WriteArray(JsonSerializer.Serialize(name), payload));

    public static SocketPacket ForAck(string space, int id, string answer) => new(Ack, space, id, WriteArray(answer, null));

    /// <param name="text">The message without its first digit.</param>
    public static bool TryRead(string text, out SocketPacket packet)
    {
        packet = default;
        if (text.Length == 0)
            return false;

        char type = text[0];
        string space = "", data = text[1..];
        if (data.StartsWith('/'))
        {
            int comma = data.IndexOf(',');
            if (comma < 0)
                return false;
            (space, data) = (data[..comma], data[(comma + 1)..]);
        }

        int? id = null;
        if (type is Event or Ack)
        {
            int array = data.IndexOf('[');
            if (array < 0)
                return false;
            if (int.TryParse(data.AsSpan(0, array), NumberStyles.None, CultureInfo.InvariantCulture, out int number))
                id = number;
            data = data[array..];
        }

        packet = new SocketPacket(type, space, id, data);
        return true;
    }

    /// <summary>The first two values of the array, as JSON; null for one that is missing or null. Throws <see cref="BadDataException"/>.</summary>
    public (string? First, string? Second) ReadArray()
    {
        try
        {
            using JsonDocument array = JsonDocument.Parse(Data);
            return (At(array.RootElement, 0), At(array.RootElement, 1));
        }
        catch (JsonException e)
        {
            throw new BadDataException(e.Message, e);
        }

        static string? At(JsonElement array, int index) =>
            index < array.GetArrayLength() && array[index] is { ValueKind: not JsonValueKind.Null } value ? value.GetRawText() : null;
    }

    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Message}{Type}{Namespace}{(Namespace.Length > 0 ? "," : "")}{Id}{Data}");

    private static string WriteArray(string first, string? second) => second is null ? $"[{first}]" : $"[{first},{second}]";
}

using System.Net.WebSockets;
using System.Text;

namespace Vantrel.Protocol;

/// <summary>Assembles the text messages of a WebSocket. Binary ones are ignored.</summary>
/// <param name="longest">Maximum length in bytes, so that the other side cannot fill the memory.</param>
public sealed class SocketReader(WebSocket socket, int longest)
{
    public const int ReceiveBufferSize = 8192;

    private readonly byte[] _buffer = new byte[ReceiveBufferSize];
    private readonly MemoryStream _message = new();

    /// <summary>
    /// Returns the next message; null once the other side has closed. Throws <see cref="BadDataException"/> if a message is too long.
    /// </summary>
    public async Task<string?> NextAsync(CancellationToken token)
    {
        while (true)
        {
            _message.SetLength(0);
            WebSocketReceiveResult part;
            do
            {
                part = await socket.ReceiveAsync(_buffer, token).ConfigureAwait(false);
                if (part.MessageType == WebSocketMessageType.Close)
                    return null;
                if (_message.Length + part.Count > longest)
                    throw new BadDataException($"a message of more than {longest >> 10} KB");
                _message.Write(_buffer, 0, part.Count);
            }
            while (!part.EndOfMessage);

            if (part.MessageType == WebSocketMessageType.Text)
                return Encoding.UTF8.GetString(_message.GetBuffer(), 0, (int)_message.Length);
        }
    }
}

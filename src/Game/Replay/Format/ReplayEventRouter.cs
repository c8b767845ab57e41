using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Dispatches records to their handlers: one for playback, and optionally one for seeking.</summary>
public sealed class ReplayEventRouter
{
    private readonly Dictionary<ReplayMsgType, Route> _routes = [];

    /// <summary>Registers the handler of records that seeking skips.</summary>
    public void RegisterPlayback<T>(ReplayMsgType type, Action<T> playback) where T : WireRecord, new() =>
        _routes.Add(type, new Route(Decoding(playback), null));

    /// <summary>Registers the handler of records that change a state. Seeking has to apply them as well.</summary>
    public void RegisterState<T>(ReplayMsgType type, Action<T> handler) where T : WireRecord, new() => Register(type, handler, handler);

    public void Register<T>(ReplayMsgType type, Action<T> playback, Action<T> seek) where T : WireRecord, new() =>
        _routes.Add(type, new Route(Decoding(playback), Decoding(seek)));

    /// <summary>False if there is no handler for such records. Exceptions of the handler, and of a damaged record, are left to the caller.</summary>
    public bool TryHandlePlayback(ReplayMsgType type, ReplayEnvelope envelope) => TryHandle(_routes.GetValueOrDefault(type)?.Playback, envelope);

    /// <summary>Like <see cref="TryHandlePlayback"/>, but for seeking.</summary>
    public bool TryHandleSeek(ReplayMsgType type, ReplayEnvelope envelope) => TryHandle(_routes.GetValueOrDefault(type)?.Seek, envelope);

    private static bool TryHandle(Action<ReplayEnvelope>? handler, ReplayEnvelope envelope)
    {
        handler?.Invoke(envelope);
        return handler is not null;
    }

    private static Action<ReplayEnvelope> Decoding<T>(Action<T> handler) where T : WireRecord, new() =>
        envelope => handler(ReplayFileFormat.DecodeBody<T>(envelope));

    private sealed record Route(Action<ReplayEnvelope>? Playback, Action<ReplayEnvelope>? Seek);
}

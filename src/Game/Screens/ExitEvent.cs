namespace Vantrel.Core;

/// <summary>One press of the back key. Only the first handler that claims it may act on it.</summary>
public sealed class ExitContext
{
    private bool _used;

    /// <summary>Claims the press. Returns true for the first caller only.</summary>
    public bool TryUse()
    {
        if (_used)
            return false;

        _used = true;
        GameLog.Info(LogModule.System, "ExitContext is used");
        return true;
    }
}

/// <summary>
/// Event for a press of the back key. Screens come first, see <see cref="BackKey"/>. The remaining presses are for other handlers, such as
/// a mode or a selection. A handler claims the press before it acts; the newest handler is called first.
/// </summary>
public sealed class ExitEvent : IEventSource<Action<ExitContext>>
{
    private readonly List<Handler> _actions = [];

    public static ExitEvent Instance { get; } = new();

    /// <summary>Number of handlers. It must be the same before and after a battle; otherwise one was not removed.</summary>
    public int Count => _actions.Count;

    public void AddListener(Action<ExitContext> handler) => _actions.Add(new Handler(handler));

    /// <summary>Removes the handler if it was added. One that was added several times is removed once.</summary>
    public void RemoveListener(Action<ExitContext> handler)
    {
        int at = _actions.FindIndex(known => known.Action == handler);
        if (at >= 0)
            _actions.RemoveAt(at);
    }

    public void Invoke(ExitContext context)
    {
        if (BackKey.FindHandler(SceneHost.Current.Service<UiService>().Ui) is { } close && context.TryUse())
            InvokeSafely(close);

        // A handler may close a screen and thereby remove other handlers, which are then skipped.
        Handler[] asked = [.. _actions];
        for (int i = asked.Length - 1; i >= 0; i--)
        {
            if (_actions.Contains(asked[i]))
                InvokeSafely(() => asked[i].Action(context));
        }
    }

    private static void InvokeSafely(Action answer)
    {
        try
        {
            answer();
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.UI, "A handler of the back key failed:", e);
        }
    }

    /// <summary>Entry in the list of handlers, which may contain the same action more than once.</summary>
    private sealed class Handler(Action<ExitContext> action)
    {
        public Action<ExitContext> Action => action;
    }
}

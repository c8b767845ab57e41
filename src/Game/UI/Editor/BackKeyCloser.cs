namespace Vantrel.Core;

/// <summary>Lets the back key close one thing, as long as that is open.</summary>
/// <param name="close">Closes it, and so makes <see cref="IsOpen"/> false.</param>
public sealed class BackKeyCloser(Action close)
{
    private bool _isOpen;

    public bool IsOpen
    {
        get => _isOpen;
        set
        {
            if (value == _isOpen)
                return;

            _isOpen = value;
            if (value)
                ExitEvent.Instance.AddListener(OnBack);
            else
                ExitEvent.Instance.RemoveListener(OnBack);
        }
    }

    private void OnBack(ExitContext press)
    {
        if (press.TryUse())
            close();
    }
}

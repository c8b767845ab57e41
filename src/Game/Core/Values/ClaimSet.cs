namespace Vantrel.Core;

/// <summary>A state that is active as long as at least one owner claims it: an input lock, a request to hide.</summary>
public sealed class ClaimSet
{
    private readonly HashSet<object> _owners = [];

    public PropValue<bool> isHeld { get; } = new(false);

    /// <summary>Returns false if this owner already had a claim.</summary>
    public bool Add(object owner)
    {
        if (!_owners.Add(owner))
            return false;

        isHeld.Set(true);
        return true;
    }

    /// <summary>Returns false if this owner had no claim.</summary>
    public bool Remove(object owner)
    {
        if (!_owners.Remove(owner))
            return false;

        isHeld.Set(_owners.Count > 0);
        return true;
    }

    public void Clear()
    {
        _owners.Clear();
        isHeld.Set(false);
    }

    /// <summary>Like <see cref="Clear"/>, but raises no event, and removes the listeners.</summary>
    public void Reset()
    {
        _owners.Clear();
        isHeld.Reset();
    }
}

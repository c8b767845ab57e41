namespace Vantrel.Engine;

/// <summary>Collision matrix: which layers push or trigger each other. By default every pair does.</summary>
public sealed class LayerMatrix
{
    private readonly int[] _partners = new int[32];

    public LayerMatrix() => Array.Fill(_partners, ~0);

    public bool this[int a, int b]
    {
        get => (_partners[a] >> b & 1) != 0;
        set
        {
            _partners[a] = value ? _partners[a] | 1 << b : _partners[a] & ~(1 << b);
            _partners[b] = value ? _partners[b] | 1 << a : _partners[b] & ~(1 << a);
        }
    }

    /// <summary>The layers that collide with a layer, as a mask.</summary>
    public int GetMask(int layer) => _partners[layer];

    /// <summary>Makes a layer collide with exactly the layers of a mask.</summary>
    public void SetMask(int layer, int mask)
    {
        for (int other = 0; other < 32; other++)
            this[layer, other] = (mask >> other & 1) != 0;
    }

    /// <summary>Whether two colliders push or trigger each other; their own layer masks override the matrix.</summary>
    public bool ShouldCollide(Collider a, Collider b)
    {
        int layerOfA = a.Object.Layer;
        int layerOfB = b.Object.Layer;
        if ((a.ExcludeLayers >> layerOfB & 1) != 0 || (b.ExcludeLayers >> layerOfA & 1) != 0)
            return false;

        return this[layerOfA, layerOfB] || (a.IncludeLayers >> layerOfB & 1) != 0 || (b.IncludeLayers >> layerOfA & 1) != 0;
    }
}

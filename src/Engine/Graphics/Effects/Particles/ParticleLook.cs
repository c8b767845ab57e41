namespace Vantrel.Engine;

/// <summary>The numbers stand in files.</summary>
public enum ParticleForm
{
    /// <summary>A picture that faces the viewer.</summary>
    Billboard = 0,
    /// <summary>A picture that lies along its way.</summary>
    Stretched = 1,
    /// <summary>A picture that lies on the ground.</summary>
    Horizontal = 2,
    /// <summary>A mesh, with a material for meshes.</summary>
    Mesh = 3
}

/// <summary>The numbers stand in files.</summary>
public enum ParticleSorting
{
    /// <summary>New ones are drawn over old ones.</summary>
    NewestInFront = 0,
    NewestBehind = 1,
    ByDistance = 2
}

/// <summary>How particles are drawn.</summary>
public sealed class ParticleLook
{
    public Material? Material;
    public ParticleForm Form;

    /// <summary>For <see cref="ParticleForm.Mesh"/>.</summary>
    public Mesh? Mesh;

    /// <summary>How long a stretched one is, as a share of its size, and how much longer for each metre per second.</summary>
    public float Length = 1;
    public float LengthPerSpeed;

    /// <summary>0.5 lets it stand on its place instead of hanging around it. A lifted billboard fades out down to its place, and so cuts no line into the ground.</summary>
    public float Lift;
    public ParticleSorting Sorting;

    /// <summary>Moves the whole system nearer (negative) or further when transparent things are sorted, in metres.</summary>
    public float SortingOffset;

    /// <summary>No particle becomes higher than this share of the picture.</summary>
    public float LargestInPicture = 1.5f;

    /// <summary>No billboard becomes lower than this share of it: a light is seen from further away than its size would allow.</summary>
    public float SmallestInPicture;

    /// <summary>The pictures of the material, if it has several.</summary>
    public ParticleSheet Sheet = new();
}

/// <summary>A texture that holds many pictures in rows, the first one at the upper left.</summary>
public sealed class ParticleSheet
{
    public int Columns = 1;
    public int Rows = 1;

    /// <summary>Each particle keeps to one row, chosen at random.</summary>
    public bool TakesOneRow;

    /// <summary>Which picture shows at each age: 0 is the first one and 1 the last.</summary>
    [Stored] public EffectValue Frame = new((0, 0), (1, 1));

    /// <summary>So often it plays in a life.</summary>
    public float Cycles = 1;
}

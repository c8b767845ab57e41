// Shadows and everything else that only needs distances.
void main() { }

// A picture over the whole target, as it is.
@include FullScreen
@depth none
@cull none
@texture _MainTex

@vertex
void main() { CoverTarget(); }

@fragment
out vec4 shown;

void main() { shown = texture(_MainTex, place); }
